#pragma once

#include "battle/hud/HudParts.h"
#include "home/lobby/Footer.h"
#include "proto/Forward.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class BattleMenuView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;

  PictureSlot imageBanner;  // of the ranked season
  Ref<Button> buttonBanner;
  PictureSlot imageRankIcon;
  PictureSlot imageRankIconGlow;
  Ref<Text> textRank;
  Ref<Button> buttonStartRankMatch;
  Ref<Button> buttonStartFreeMatch;
  Ref<Button> buttonStartCustomMatch;
  Ref<Button> buttonOffline;
  Ref<Button> buttonClose;
};

// What the player has chosen. It is called when the menu has closed. A choice without a function is not offered.
struct BattleMenuHandler : ViewHandler {
  std::function<void(::Home::GetCurrentMatch_Res_RankMatch)> StartRankMatch;
  std::function<void(::Home::GetCurrentMatch_Res_FreeMatch)> StartFreeMatch;
  std::function<void()> StartCustomMatch;
  std::function<void()> StartOffline;
};

// The kinds of battle, and the player's rank. The current matches must be loaded.
class BattleMenuPresenter final : public UnitPresenter<BattleMenuView, BattleMenuHandler>, public IFooterHandler {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  void OnPressBackKey() override;
  void OnFooterButtonOff(FooterButtonType type) override;

  void ShowSeason(const ::Home::GetCurrentMatch_Res_SeasonInfo& season) const;
  Task<> StartFreeMatch();
  void CloseFor(std::function<void()> newChoice);

  std::function<void()> choice;
};

}  // namespace Qel
