#pragma once

#include <array>

#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class ButtonToggle;

enum class FooterButtonType { Battle, Gang, Bullet, Gacha };
template <>
inline constexpr int EnumLimit<FooterButtonType> = static_cast<int>(FooterButtonType::Gacha) + 1;

// For the menus that the footer opens. Each closes when its button is switched off.
class IFooterHandler {
 public:
  virtual void OnFooterButtonOff(FooterButtonType type) = 0;

 protected:
  ~IFooterHandler() = default;
};

// The row of buttons at the foot of the lobby. It stays beside the menus that it opens. One of its toggles is always
// on: that of the open menu, or else the lobby's own.
class FooterView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  // For all that closes a footer's menu, or leads elsewhere. These do nothing without a footer.
  static void ResetToggleByBackKey();
  static void ShowFooterMenu();
  static void HideFooterMenu();
  static void SetButtonInteractable(bool isInteractable);

  // A player in a team is ready for its battle, or not. Its host decides what is played, and so keeps the battle menu.
  void SetTeamStatus(bool isInTeam, bool isReady, bool isHost) const;
  // The toggles of the four menus, in the order of FooterButtonType.
  std::array<Ref<ButtonToggle>, EnumLimit<FooterButtonType>> Menus() const {
    return {buttonBattle, buttonGang, buttonRevolver, buttonGacha};
  }

  Ref<ButtonToggle> buttonHomeTop;
  Ref<ButtonToggle> buttonBattle;
  Ref<ButtonToggle> buttonGang;
  Ref<ButtonToggle> buttonRevolver;
  Ref<ButtonToggle> buttonGacha;
  Ref<SceneObject> imageReadyBase;  // shown while the player is in a team
  Ref<SceneObject> imageGangLock;
  Ref<SceneObject> imageRevolverLock;
  Ref<SceneObject> imageGachaLock;
  Ref<Button> buttonTeamReady;
  Ref<Button> buttonTeamWaiting;
};

struct FooterHandler : ViewHandler {
  std::function<Task<>()> GoBattle;
  std::function<Task<>()> GoCharacter;
  std::function<Task<>()> GoRevolver;
  std::function<Task<>()> GoGacha;
  std::function<Task<>()> TeamBattleReady;
  std::function<Task<>()> TeamBattleReadyCancel;
  std::function<Task<bool>()> LoadAssetBundle;  // whether all that a battle needs is there
};

// Runs one flow at a time, and follows the player's team by itself. The toggle of a menu without a template is hidden.
class FooterPresenter final : public UnitPresenter<FooterView, FooterHandler> {
 private:
  void Setup() override;
  bool IsSupportBackKey() const override { return false; }
  void FollowTeam();
  Task<> OpenBattleMenu();
  Task<> GetReady();
};

}  // namespace Qel
