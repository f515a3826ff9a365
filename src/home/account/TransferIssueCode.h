#pragma once

#include "home/account/LocationUtility.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

class TransferIssueCodeView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Text> txtPlayerName;
  Ref<Text> txtCode;
  Ref<Button> btnCopyPlayerName;
  Ref<Button> btnCopyCode;
  Ref<Button> btnClose;
};

// Shows the name and the code with which another device can take over the account. Without a code it doesn't open.
class TransferIssueCodePresenter final
    : public AwaitUnitPresenter<TransferIssueCodeView, LocationUtility::LocationInfo> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  void Setup() override;
  Task<> Prepare() override;
};

}  // namespace Qel
