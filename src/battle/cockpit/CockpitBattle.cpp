/*
 * Builds the cockpit of a playing participant, runs its frame and switches its views with the
 * phases of a team survival match. Setup awaits one group of views after another, the pad first,
 * because the pad's listeners and the deck attach to it. Each frame the base cockpit steps first,
 * then the auto-aim's present target is stored, because SteerCamera pulls towards it. The ground
 * effects and the end of navigation follow once the camera has turned.
 */
#include "battle/cockpit/CockpitBattle.h"

#include "battle/client/BattleClient.h"
#include "battle/hud/UIBattleChat.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/session/StateBattle.h"
#include "engine/render/Camera.h"
#include "render/indicators/FxFieldArea.h"
#include "render/indicators/FxNavigationLine.h"
#include "render/indicators/FxTargetCircle.h"

namespace Qel {

Task<> CockpitBattle::Setup() {
  co_await SetupPad();
  uiBattleVirtualPad->SetEnableActionPad(false, UI::DisableFlag::BattleState);
  ListenToPad();
  co_await SetupHud();
  AddTopPlayerSign();
  co_await SetupDeck();
  co_await SetupMatchViews();
  co_await SetupNotices();
  co_await SetupGroundEffects();
  ListenToMapPins();
  co_await SetupChat();
}

// 0 stands for no local player.
int32_t CockpitBattle::LocalPlayerId() const { return localPlayer ? localPlayer->GetObjectId() : 0; }

void CockpitBattle::FrameStep() {
  Cockpit::FrameStep();
  if (!localPlayer || !targetPlayer) return;
  autoAimTarget = uiBattleHud ? uiBattleHud->GetAutoAim().Current() : nullptr;
  // Cleared every frame, so the path is empty while there is no navigation line.
  missionPathCorners.clear();
  if (fxNavigationLine) std::ranges::copy(fxNavigationLine->Corners(), std::back_inserter(missionPathCorners));
  SteerCamera();
  UpdateGroundEffects();
  EndNavigationOnArrival();
  UpdateOutline();
}

void CockpitBattle::UpdateGroundEffects() const {
  if (fxActionTargetCircle && (IsAimingCamera() || targetPlayer->IsKnockOut())) {
    fxActionTargetCircle->object->SetActive(false);
  }
  if (fxFieldArea && !IsBattleResultStarted()) {
    // The range of the gang action goes away while the finger is in the cancel area, or when the
    // player can't pay the cost.
    const bool isCancelling = uiBattleVirtualPad && uiBattleVirtualPad->isInGangActionCancelArea;
    fxFieldArea->SetEnable(targetPlayer->CanSpendGangActionCost() && !isCancelling, UI::DisableFlag::Cockpit,
                           FxFieldArea::Category::GangAction);
  }
}

void CockpitBattle::OnChangedTeamSurvivalProgress(TeamSurvivalProgress progress, TeamSurvivalProgress previous) {
  using enum TeamSurvivalProgress;
  switch (progress) {
    case Greeting: ShowPhaseViews({.floats = true, .pad = true, .config = true, .lobby = true}); break;
    case GreetingAfter: ShowPhaseViews({.pad = true}); break;
    case StartEvent: ShowPhaseViews({.floats = true, .greeting = true}); break;
    // Finish leaves the phase views as they are, and only the chat below is disabled.
    case Finish: break;
    default: ShowPhaseViews({.fight = true, .floats = true, .pad = true, .config = true});
  }
  uiBattleChat->SetEnable(progress != GreetingAfter && progress != StartEvent && progress != Finish,
                          UI::DisableFlag::BattleState);
  // A player who comes late misses the start event, but not its music.
  const bool isLate = progress == PlayingRobberyPhase && previous < StartEvent;
  if (progress == StartEvent || progress == PlayingEscapePhase || isLate) PlayStageMusic();
}

void CockpitBattle::OnStartTeamSurvivalKingpinPlayer(int seconds) {
  Cockpit::OnStartTeamSurvivalKingpinPlayer(seconds);
  if (localPlayer && !localPlayer->IsKnockOut()) localPlayer->CreateKingpinEffect();
}

}  // namespace Qel
