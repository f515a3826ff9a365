#pragma once

#include <vector>

#include "home/collection/BulletMenuSaveData.h"
#include "home/lobby/Footer.h"

namespace Qel {

class BulletBoostWindow;
class BulletIcon;
class BulletIconList;
class BulletIconSlot;
class Button;
class ButtonToggle;
class Text;

class BulletMenuView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  std::vector<Ref<ButtonToggle>> magazineTabs;
  std::vector<Ref<BulletIconSlot>> slots;
  std::vector<Ref<ButtonToggle>> paramToggles;     // by Game::Card::ParamType, from Attack on
  std::vector<Ref<ButtonToggle>> categoryToggles;  // by Game::Card::Category, from Weapon on
  Ref<BulletIconList> bulletIconList;
  Ref<BulletBoostWindow> boostWindow;
  Ref<Text> dollarText;
  Ref<Button> tryButton;
  Ref<Button> helpButton;
  Ref<Button> closeButton;
};

// All cards, and the player's magazines. The player drags a card into a slot of the magazine, or exchanges two slots. A
// magazine is saved when the player leaves it; the one that is shown at the end is taken into battles.
class BulletMenuPresenter final : public UnitPresenter<BulletMenuView>, public IFooterHandler {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void OnPressBackKey() override;
  void OnFooterButtonOff(FooterButtonType type) override;

  // Each toggle sets this part of the filter, which is saved.
  void ListenToFilter(const std::vector<Ref<ButtonToggle>>& toggles, int32_t& part);
  void Fill();
  void ShowMagazine(int index);
  void ShowTabs() const;
  void ShowSlots() const;
  void Exchange(int32_t bulletId, size_t place);
  // Stays on the present one if that can't be saved, so that its changes aren't lost.
  Task<> SelectMagazine(int index);
  Task<> Leave();
  Task<> Try();
  Task<> Boost(int32_t bulletId, int64_t toExp);
  Task<> BoostToLimit(int32_t bulletId, int64_t toExp);

  int magazineIndex = 0;
  std::vector<int32_t> magazine;  // the cards of the shown one, by slot
  BulletMenuSaveData saved;
};

}  // namespace Qel
