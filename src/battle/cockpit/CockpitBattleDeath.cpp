// How a knocked-out player becomes a spectator.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitAudience.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/cockpit/KillCameraController.h"
#include "battle/hud/audience/UIBattleViewModeCount.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

bool IsInterrupted(const StateBattle& battle) { return battle.IsResultStarted() || battle.IsExiting(); }

Task<> ChangeToAudience(Ref<StateBattle> battle, Ref<PlayerClient> twin, Ref<PlayerClient> killer) {
  const Ref<Cockpit> audience = co_await battle->ChangeCockpit<CockpitAudience>().EndWith(battle.Get());
  audience->SetLocalPlayerId(twin->GetObjectId());
  const Ref<PlayerClient> next = audience->GetTargetPlayer(twin, killer);
  audience->ChangePlayer(next, next, /*isResetCamera=*/true);
  audience->ChangeBattleRule();
  battle->battleClient->localPlayer->object->SetActive(false);
  twin->SetLocalPlayerMode(false);
}

// A free function, since it outlives the cockpit that starts it. If the result begins, it destroys the countdown's
// view.
Task<> PlayKnockOut(Ref<StateBattle> battle, Ref<CockpitBattle> playing) {
  // The cause comes with the same record as the state, and may be applied after it.
  co_await NextFrame();
  if (IsInterrupted(*battle)) co_return;
  const Ref<PlayerClient> killer = playing->PlayCauseOfDeath();
  co_await playing->StartKillCamera(playing->camera->object->GetInChildren<KillCameraController>(Inactive::Include),
                                    killer);
  if (IsInterrupted(*battle)) co_return;

  const Ref<UIBattleViewModeCount> count = playing->uiBattleViewModeCount;
  count->Play(CockpitAudience::DelaySeconds(), UIBattleViewModeCount::InitialState::Fade);
  co_await count->WaitForCountdown();
  if (IsInterrupted(*battle)) co_return;

  const Outcome<void> change =
      co_await Try(ChangeToAudience(battle, playing->playerClient, killer).EndWith(battle.Get()));
  if (!battle) co_return;  // the program is ending
  if (!change) {
    Log::Warning("the spectator's view could not be made: {}", Log::Describe(change.failure));
    co_return battle->Exit();
  }
  if (count) count->Play(CockpitAudience::DelaySeconds(), UIBattleViewModeCount::InitialState::Countdown);
}

}  // namespace

Task<> CockpitBattle::PlayTargetPlayerDie() { return PlayKnockOut(battle, this).EndWith(battle.Get()); }

}  // namespace Qel
