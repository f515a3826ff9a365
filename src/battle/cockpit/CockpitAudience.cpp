/*
 * Runs a spectator's view from FrameStep: it picks a first player, reports and follows them, and
 * moves on when they fall. A button and a knock-out lead to the same sequence of fading out,
 * changing the player, waiting for the stage and fading in. waitLoadingChangePlayer holds that
 * sequence, and isFadingOut marks the part in which the picture is covered. The spectator's own
 * view is hidden under separate reasons for setup, phase and bus ride, so that ending one does not
 * lift another.
 */
#include "battle/cockpit/CockpitAudience.h"

#include "battle/client/BattleClient.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/audience/UIBattleAudience.h"
#include "battle/hud/audience/UIBattleViewModeCount.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/base/Random.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "render/indicators/FxFieldArea.h"
#include "render/indicators/FxTargetCircle.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {
namespace {

using Phase = TeamSurvivalProgress;

constexpr float StageDetailPatienceSeconds = 5;
constexpr float SecondsUntilLoadingGauge = 1;

// Whether a spectator has anything to choose and to report in this phase.
bool IsOpenToWatch(Phase phase) {
  return phase == Phase::Greeting || phase == Phase::PlayingRobberyPhase || phase == Phase::PlayingEscapePhase;
}

// Without a streaming runtime no place counts as coarse, and a switch then waits for a single
// frame.
bool IsStageCoarseAt(const Vec3& position) {
  const Ref<SceneOptimizationRuntime> streaming = SceneOptimizationRuntime::Current();
  return streaming && streaming->QueryRuntimeNodeState(position) == SceneOptimizationRuntime::RuntimeNodeState::HLOD;
}

}  // namespace

// The cast drops the fraction: a setting of 7.8 gives 7.
int32_t CockpitAudience::DelaySeconds() { return int32_t(BattleParams().environment.audienceDelayTime); }

Task<> CockpitAudience::Setup() {
  audienceUpdateComponent.sendingInterval = BattleParams().environment.audienceUpdateSendingInterval;
  co_await SetupPad();
  // Hidden under the Cockpit reason, so that a later SetVisible for BattleState does not bring the
  // action buttons back for a spectator.
  uiBattleVirtualPad->SetEnableActionPad(false, UI::DisableFlag::Cockpit);
  uiBattleVirtualPad->InputCameraPadDelta.Add(this, &CockpitAudience::OnInputCameraPadDelta);
  uiBattleVirtualPad->InputGyroDelta.Add(this, &CockpitAudience::OnInputGyroDelta);
  co_await SetupHud();
  co_await SetupGroundEffects();

  uiBattleAudience = co_await RegisterView<UIBattleAudience>("UI/Battle/UIBattleAudience");
  // Both reasons must be lifted before the view shows: Cockpit by OnCompletedChangeCockpit, and
  // BattleState by a phase that is open to watch or by the trial.
  uiBattleAudience->SetEnable(false, UI::DisableFlag::Cockpit | UI::DisableFlag::BattleState);
  uiBattleAudience->buttonChangePlayerLeft->onClick.Add(this, [this] { NextPlayer(-1); });
  uiBattleAudience->buttonChangePlayerRight->onClick.Add(this, [this] { NextPlayer(1); });
  uiBattleAudience->buttonChangeCamera->onClick.Add(this, &CockpitAudience::NextCameraMode);
  uiBattleAudience->buttonNext->onClick.Add(this, [this] { ConfirmLeaveBattle().EndWith(this).Ignore(); });
  co_await SetupNotices();
  co_await SetupMatchViews();
}

void CockpitAudience::OnCompletedChangeCockpit() { uiBattleAudience->SetEnable(true, UI::DisableFlag::Cockpit); }

void CockpitAudience::Dispose() {
  Cockpit::Dispose();
  waitLoadingChangePlayer.Cancel();
  // The cancelled switch no longer reaches ExecFadeIn, so the loading screen is closed here. The
  // exchange keeps a second Dispose from closing it again.
  if (std::exchange(isFadingOut, false) && UIManager::IsValid()) UIManager::I()->uiLoading->Close();
}

void CockpitAudience::FrameStep() {
  Cockpit::FrameStep();
  if (!battle->rule) return;
  FindSomebodyToWatch();
  if (!targetPlayer) return;

  if (IsOpenToWatch(battle->rule->TeamProgress())) {
    audienceUpdateComponent.Update(*battle->battleClient, targetPlayer->GetObjectId(), Time::Delta());
  }
  uiBattleAudience->SetCanChangePlayer(HasAnotherChoice());
  SteerCamera();
  if (fxActionTargetCircle && (targetPlayer->GetState() == PlayerStateId::Aim || targetPlayer->IsKnockOut())) {
    fxActionTargetCircle->object->SetActive(false);
  }
  if (fxFieldArea) {
    fxFieldArea->SetEnable(targetPlayer->CanSpendGangActionCost(), UI::DisableFlag::Cockpit,
                           FxFieldArea::Category::GangAction);
  }
  UpdateOutline();
}

// --- The phases ---

void CockpitAudience::OnChangedTeamSurvivalProgress(Phase progress, Phase /*previous*/) {
  uiBattleAudience->SetEnable(IsOpenToWatch(progress), UI::DisableFlag::BattleState);
  switch (progress) {
    case Phase::Greeting: return ShowPhaseViews({.config = true, .lobby = true});
    case Phase::GreetingAfter:
    // The other views stay as the phase before has left them.
    case Phase::Finish: return;
    case Phase::StartEvent: return ShowPhaseViews({.greeting = true});
    default: break;
  }
  ShowPhaseViews({.fight = true, .floats = true, .config = true});
  PlayStageMusic();
}

void CockpitAudience::OnChangedTrialProgress() {
  Cockpit::OnChangedTrialProgress();
  uiBattleAudience->SetEnable(true, UI::DisableFlag::BattleState);  // it is the way out
}

void CockpitAudience::SetRidingBus(bool isRiding) {
  Cockpit::SetRidingBus(isRiding);
  uiBattleAudience->SetEnable(!isRiding, UI::DisableFlag::Busrun);
}

// --- Who is watched ---

void CockpitAudience::ChangePlayer(Ref<PlayerShared> target, Ref<PlayerClient> replica, bool isResetCamera) {
  // A switch may end with no player at all. The last one then stays in view, and the fade-in still
  // follows.
  if (!target || !replica) return;
  RegisterPlayer(target);
  uiBattleAudience->ChangePlayer(*target);
  uiBattleHud->ChangePlayer(target);
  Destroy(std::exchange(specialSkillEventObject, nullptr));

  if (isResetCamera) Warp(target->object->Position(), target->object->Rotation());
  ChangeCameraMode();
  // Comes after the warp and the camera mode, so that the picture jumps to the new player instead
  // of gliding there.
  if (isResetCamera) GameManager::I()->cameraBrain->Cut();
  replica->CheckAndDoGangSkillAura();
}

void CockpitAudience::UpdatePlayerList() {
  playerList = battle->battleClient->GetPlayersWithoutEnemy();
  // Pairs compare the team first: team 1 with id 9 comes before team 2 with id 4. NextPlayer thus
  // goes through one team after the other.
  std::ranges::sort(playerList, {},
                    [](const Ref<PlayerClient>& player) { return std::pair(player->teamId, player->GetObjectId()); });
}

// With a mate of team 2, a standing player of team 3 is refused. Without a mate, the team does not
// matter.
bool CockpitAudience::IsChoice(const Ref<PlayerClient>& player, const Ref<PlayerClient>& mate) const {
  const bool isOfOtherSide = mate && player && player->teamId != mate->teamId;
  return IsWatchable(player) && !isOfOtherSide && !IsGreetingInvisiblePlayerAndGreeting(*player);
}

bool CockpitAudience::HasAnotherChoice() const {
  const Ref<PlayerClient> mate = GetAliveSameTeamMember();
  // Asks the client's present players, since playerList is renewed only for a first choice or a
  // press of a button.
  return std::ranges::any_of(battle->battleClient->players, [&](const Ref<PlayerClient>& player) {
    return IsChoice(player, mate) && player->GetObjectId() != targetPlayer->GetObjectId();
  });
}

// This runs in each frame, so the view also moves on from a player who has left, or who has fallen during a switch.
void CockpitAudience::FindSomebodyToWatch() {
  // Without this, a fallen player would start a new switch in each frame of the running one.
  if (!waitLoadingChangePlayer.IsDone()) return;
  if (targetPlayer) {
    // With nobody left standing, GetTargetPlayer returns its first argument, here null. The view
    // then stays on the fallen player.
    if (targetPlayer->IsKnockOut() && GetTargetPlayer(nullptr, nullptr))
      waitLoadingChangePlayer = PlayTargetPlayerDie();
    return;
  }
  UpdatePlayerList();
  std::erase_if(playerList, std::not_fn(IsWatchable));
  if (playerList.empty()) return;
  Random choice = Random::Shared();  // a copy, since a viewer must not change the battle's draws
  const Ref<PlayerClient> first = playerList[size_t(choice.Range(0, int(playerList.size())))];
  ChangePlayer(first, first, /*isResetCamera=*/true);
  // Offline the countdown would hide the whole of the short waiting room.
  if (battle->regulation.isOnline)
    uiBattleViewModeCount->Play(DelaySeconds(), UIBattleViewModeCount::InitialState::Countdown);
}

Task<> CockpitAudience::PlayTargetPlayerDie() {
  co_await ExecFadeOut();
  // Chosen after the fade-out, so that somebody who fell in the meantime is not picked.
  co_await ShowAndFadeIn(GetTargetPlayer(targetPlayer.As<PlayerClient>(), GetKiller()));
}

void CockpitAudience::NextPlayer(int32_t addIndex) {
  if (!targetPlayer || isFadingOut) return;
  UpdatePlayerList();
  const Ref<PlayerClient> mate = GetAliveSameTeamMember();
  const ptrdiff_t count = std::ssize(playerList);
  const ptrdiff_t currentPlayerListIndex =
      std::ranges::find(playerList, targetPlayer.As<PlayerClient>()) - playerList.begin();
  for (ptrdiff_t step = 1; step <= count; ++step) {
    // Adding count keeps the sum from going below zero, which holds for an addIndex of 1 or -1.
    // With 4 players, index 0 and -1, step 1 gives (0 + 4 - 1) % 4 = 3, and step 4 comes back to
    // 0. An empty list skips the loop, so nothing is divided by zero.
    const Ref<PlayerClient> player = playerList[size_t((currentPlayerListIndex + count + addIndex * step) % count)];
    if (!IsChoice(player, mate)) continue;
    // May still be running, because ExecFadeIn clears isFadingOut before its fade is over.
    waitLoadingChangePlayer.Cancel();
    waitLoadingChangePlayer = WaitLoadingChangePlayer(player);
    return;
  }
}

Task<> CockpitAudience::WaitLoadingChangePlayer(Ref<PlayerClient> player) {
  co_await ExecFadeOut();
  co_await ShowAndFadeIn(player);
}

Task<> CockpitAudience::ExecFadeOut() {
  isFadingOut = true;
  co_await uiBattleAudience->FadeOut();
  UIManager::I()->uiLoading->Open(SecondsUntilLoadingGauge);
}

Task<> CockpitAudience::ShowAndFadeIn(Ref<PlayerClient> player) {
  ChangePlayer(player, player, /*isResetCamera=*/true);
  float waited = 0;
  // At least one frame passes before the stage is asked. Detail that arrives after 2 seconds ends
  // the wait then; after 5 seconds the coarse stage is shown.
  do {
    co_await NextFrame();
    waited += Time::Delta();
  } while (player && IsStageCoarseAt(player->GetOwnerPosition()) && waited < StageDetailPatienceSeconds);
  co_await ExecFadeIn();
}

Task<> CockpitAudience::ExecFadeIn() {
  UIManager::I()->uiLoading->Close();
  // From here on NextPlayer accepts a press again.
  isFadingOut = false;
  return uiBattleAudience->FadeIn();
}

}  // namespace Qel
