#pragma once

#include <optional>
#include <vector>

#include "engine/task/Source.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class InputField;
class Sprite;
class SpriteImage;
class Text;
class Toggle;

// Asks a new player for a name and a face.
class AccountCreateView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;
  // The first icon that is added starts out selected.
  void AddIcon(int32_t id, AssetRef<Sprite> picture);

  Ref<InputField> iptName;
  Ref<Text> txtComplaint;
  Ref<Button> btnRegister;
  int32_t chosenIconId = 0;

 private:
  Ref<Toggle> templateIcon;  // its parent is the grid
  Ref<SpriteImage> imgChosenIcon;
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
  bool CheckName() const;

  std::optional<Source<>> accountStored;
};

}  // namespace Qel
