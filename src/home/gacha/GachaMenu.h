#pragma once

#include "home/gacha/GachaItem.h"
#include "home/lobby/Footer.h"
#include "home/lobby/StateHomeOnline.h"

namespace Qel {

class ButtonToggle;
class TabPanels;

enum class GachaType { BulletGacha, GangGacha, CostumeGacha };

class GachaMenuView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<TabPanels> tabs;  // by GachaType
  Ref<ButtonToggle> costumeTab;
  Ref<GachaItemList> bulletList;
  Ref<GachaItemList> gangList;
  Ref<GachaItemList> costumeList;
  Ref<Button> ticketButton;
  Ref<Button> policyButton;
  Ref<Button> closeButton;
};

// The gachas that the player can play now. A draw suspends the lobby, and then comes back to this menu.
class GachaMenuPresenter final : public UnitPresenter<GachaMenuView>, public IFooterHandler, public IReloadable {
 public:
  Task<> ReloadWhenResume() override;

 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void OnPressBackKey() override;
  void OnFooterButtonOff(FooterButtonType type) override;

  Task<> ShowGachas();
  Task<> ShowBulletGachas() const;
  Task<> ShowGangGachas() const;
  Task<> Play(GachaParam param);
  Task<> Draw(PlayBulletGachaParam param);
  Task<> Draw(PlayGangGachaParam param);
  Task<> TellThatItIsOver();

  int shownTab = 0;
};

// Whether the player has enough for a draw, and wants to spend it. Tells what is missing.
Task<bool> ConfirmDraw(PlayGachaParam param);

}  // namespace Qel
