#pragma once

#include <optional>

#include "engine/task/Source.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class ProfileForm;

// Asks a new player for a name and a face.
class AccountCreateView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<ProfileForm> form;
  Ref<Button> btnRegister;
};

// Registers the account. It stays open until that has succeeded, and there is no way back from it.
class AccountCreatePresenter final : public UnitPresenter<AccountCreateView> {
 public:
  // Ends when the new account is stored on the device, and the screen has closed.
  Task<> WaitForRegistered() { return accountStored.value().Answer(); }
  void OnPressBackKey() override;

 private:
  void Setup() override;
  LoadSet RequiredMasterData() const override;
  Task<> Prepare() override;
  Task<> Register();

  std::optional<Source<>> accountStored;
};

}  // namespace Qel
