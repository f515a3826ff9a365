#pragma once

#include "ui/framework/screens/AwaitPresenter.h"

// The way to a transfer. On the old device it ends with the code that the player has to type, on the new one with the
// account.
namespace Qel {

class Button;

enum class TransferMode { IssueCode, InputCode };

class TransferLocationView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Button> btnLocation;
  Ref<Button> btnTransfer;
  Ref<Button> btnClose;
};

// Tells that a transfer needs the device's position, and shows it on a map if the player wants. Returns whether another
// device's account is now stored on this one: then log in with it.
class TransferLocationPresenter final : public AwaitUnitPresenter<TransferLocationView, TransferMode, bool> {
 public:
  void OnPressBackKey() override { CloseWith(false); }

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  Task<> Transfer();
  Task<> ShowOnMap();
};

class TransferPreparationView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<SceneObject> groupIssue;
  Ref<SceneObject> groupInput;
  Ref<Button> btnIssue;
  Ref<Button> btnInput;
  Ref<Button> btnClose;
};

// Explains the next steps, finds the position, and opens the screen with the code. Returns whether the transfer has
// come to its end. It is hidden while those screens are open.
class TransferPreparationPresenter final : public AwaitUnitPresenter<TransferPreparationView, TransferMode, bool> {
 public:
  void OnPressBackKey() override { CloseWith(false); }

 private:
  void Setup() override;
  Task<> Prepare() override;
  Task<> GoOn();
};

}  // namespace Qel
