#pragma once

#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class Text;

class InquiryDialogView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Text> inquiryCodeText;
  Ref<Button> copyButton;
  Ref<Button> inquireButton;
  Ref<Button> closeButton;
};

// Shows the code by which the support knows the player, and leads to the support's page.
class InquiryDialogPresenter final : public AwaitUnitPresenter<InquiryDialogView> {
 public:
  void OnPressBackKey() override { CloseWith(); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  static Task<> CopyCode();
  static Task<> Inquire();
};

}  // namespace Qel
