#pragma once

#include "home/account/LocationUtility.h"
#include "ui/framework/screens/AwaitPresenter.h"

namespace Qel {

class Button;
class InputField;

// Asks for the name and the code that the old device has shown.
class TransferInputCodeView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<InputField> iptPlayerName;
  Ref<InputField> iptCode;
  Ref<Button> btnTransfer;
  Ref<Button> btnBack;
};

// Transfers an account from another device to this one. Returns whether that has succeeded: then log in with it.
class TransferInputCodePresenter final
    : public AwaitUnitPresenter<TransferInputCodeView, LocationUtility::LocationInfo, bool> {
 public:
  void OnPressBackKey() override { CloseWith(false); }

 private:
  void Setup() override;
  Task<> Transfer();
};

}  // namespace Qel
