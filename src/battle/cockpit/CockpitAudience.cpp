#include "battle/cockpit/CockpitAudience.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/CameraEffect.h"
#include "battle/cockpit/KnockOutSequence.h"
#include "battle/cockpit/PlayerConditionCameraEffectController.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/hud/audience/UIBattleAudience.h"
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/protocol/records/Notices.h"
#include "battle/result/BattleResult.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/texts/Texts.h"
#include "render/indicators/FxFieldArea.h"
#include "render/indicators/FxTargetCircle.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {
namespace {

using Phase = TeamSurvivalProgress;

constexpr float SecondsToWatchTheFall = 1.2f;
constexpr float StageDetailPatienceSeconds = 5;
constexpr float EarlyResultPatienceSeconds = 60;

// Whether a spectator has anything to choose and to report in this phase.
bool IsOpenToWatch(Phase phase) {
  return phase == Phase::Greeting || phase == Phase::PlayingRobberyPhase || phase == Phase::PlayingEscapePhase;
}

bool IsStageCoarseAt(const Vec3& position) {
  const Ref<SceneOptimizationRuntime> streaming = SceneOptimizationRuntime::Current();
  return streaming && streaming->QueryRuntimeNodeState(position) == SceneOptimizationRuntime::RuntimeNodeState::HLOD;
}

}  // namespace

Task<> CockpitAudience::Setup() {
  co_await SetupPad();
  uiBattleVirtualPad->SetEnableActionPad(false, UI::DisableFlag::Cockpit);
  uiBattleVirtualPad->InputCameraPadDelta.Add(this, &CockpitAudience::OnInputCameraPadDelta);
  uiBattleVirtualPad->InputGyroDelta.Add(this, &CockpitAudience::OnInputGyroDelta);
  co_await SetupHud();
  co_await SetupGroundEffects();

  uiBattleAudience = co_await RegisterView<UIBattleAudience>("UI/Battle/UIBattleAudience");
  uiBattleAudience->SetEnable(false, UI::DisableFlag::BattleState);
  uiBattleAudience->buttonChangePlayerLeft->onClick.Add(this, [this] { NextPlayer(-1); });
  uiBattleAudience->buttonChangePlayerRight->onClick.Add(this, [this] { NextPlayer(1); });
  uiBattleAudience->buttonChangeCamera->onClick.Add(this, &CockpitAudience::NextCameraMode);
  uiBattleAudience->buttonNext->onClick.Add(this, [this] { ConfirmLeaveBattle().EndWith(this).Ignore(); });
  co_await SetupNotices();
  co_await SetupMatchViews();
}

void CockpitAudience::Dispose() {
  Cockpit::Dispose();
  switching.Cancel();
  if (uiBattleVirtualPad) uiBattleVirtualPad->RemoveListeners(this);
  UnregisterPlayer();
  if (cameraEffect) cameraEffect->ClearReferences();
  if (playerConditionCameraEffectController) playerConditionCameraEffectController->player = nullptr;
}

void CockpitAudience::SetRidingBus(bool isRiding) {
  Cockpit::SetRidingBus(isRiding);
  uiBattleAudience->SetEnable(!isRiding, UI::DisableFlag::Busrun);
}

void CockpitAudience::OnRuleProgressChanged() {
  FollowMatchProgress();
  // In a practice battle the panel is the way out too.
  const bool isTeamBattle = battle->regulation.rule == Battle::Rule::TeamSurvival;
  uiBattleAudience->SetEnable(!isTeamBattle || IsOpenToWatch(battle->rule->TeamProgress()),
                              UI::DisableFlag::BattleState);
}

void CockpitAudience::FrameStep() {
  Cockpit::FrameStep();
  if (!battle->rule) return;
  if (switching.IsDone() && (!targetPlayer || targetPlayer->IsKnockOut())) FindSomebodyToWatch();
  if (!targetPlayer) return;

  if (IsOpenToWatch(battle->rule->TeamProgress())) SendAudienceUpdate();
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

// --- Who is watched ---

void CockpitAudience::ChangePlayer(Ref<PlayerShared> target, Ref<PlayerClient> replica, bool isResetCamera) {
  if (!target || !replica) return;
  UnregisterPlayer();
  targetPlayer = target;
  uiBattleAudience->ChangePlayer(*target);
  uiBattleHud->ChangePlayer(target);
  Destroy(std::exchange(specialSkillEventObject, nullptr));

  TrackTargetPlayer();
  if (isResetCamera) Warp(target->object->Position(), target->object->Rotation());
  ChangeCameraMode();
  if (isResetCamera) GameManager::I()->cameraBrain->Cut();
  AttachGroundEffects();

  target->onDamageFromEnemy.Add(this, &CockpitAudience::OnPlayerDamage);
  target->flag.isCrouch.ValueChanged.Add(this, &CockpitAudience::OnPlayerCrouch);
  target->status.currentWeaponIndex.ValueChanged.Add(this, &CockpitAudience::OnChangedPlayerWeapon);
  target->onStateChanged.Add(this, &CockpitAudience::OnChangedPlayerState);
  OnChangedPlayerWeapon();

  for (const Ref<PlayerClient>& player : battle->battleClient->players) player->OnChangeCockpitTargetPlayer();
  replica->CheckAndDoGangSkillAura();
  outlineDisplayInfos.clear();
  isNeedUpdateOutlineNextUpdate = true;
}

void CockpitAudience::UnregisterPlayer() {
  if (!targetPlayer) return;
  targetPlayer->onDamageFromEnemy.Remove(this);
  targetPlayer->flag.isCrouch.ValueChanged.Remove(this);
  targetPlayer->status.currentWeaponIndex.ValueChanged.Remove(this);
  targetPlayer->onStateChanged.Remove(this);
}

void CockpitAudience::FindSomebodyToWatch() {
  const Ref<PlayerClient> killer = targetPlayer ? KnockOutSequence::GetKiller(*targetPlayer) : nullptr;
  const Ref<PlayerClient> next = KnockOutSequence::GetNextTarget(*battle, killer);
  if (!next) return;
  if (!targetPlayer) return ChangePlayer(next, next, true);
  switching = SwitchTo(next, SecondsToWatchTheFall).EndWith(this);
}

void CockpitAudience::NextPlayer(int32_t addIndex) {
  if (!targetPlayer || !switching.IsDone()) return;
  const Ref<PlayerClient> mate = KnockOutSequence::GetAliveSameTeamMember(*battle);
  std::vector<Ref<PlayerClient>> choice = battle->battleClient->players;
  std::erase_if(choice, [&](const Ref<PlayerClient>& player) {
    return player->IsEnemy() || player->IsKnockOut() || (mate && player->teamId != mate->teamId) ||
           IsGreetingInvisiblePlayerAndGreeting(*player);
  });
  if (choice.empty()) return;

  const auto placeOf = [addIndex](const auto& player) {
    return std::pair(player->teamId * addIndex, player->GetObjectId() * addIndex);
  };
  std::ranges::sort(choice, {}, placeOf);
  const auto next = std::ranges::upper_bound(choice, placeOf(targetPlayer), {}, placeOf);
  switching = SwitchTo(next == choice.end() ? choice.front() : *next, 0).EndWith(this);
}

Task<> CockpitAudience::SwitchTo(Ref<PlayerClient> player, float delaySeconds) {
  if (delaySeconds > 0) co_await NextTime(delaySeconds);
  co_await uiBattleAudience->FadeOut();
  ChangePlayer(player, player, true);
  float waited = 0;
  do {
    co_await NextFrame();
    waited += Time::Delta();
  } while (IsStageCoarseAt(player->GetOwnerPosition()) && waited < StageDetailPatienceSeconds);
  co_await uiBattleAudience->FadeIn();
}

void CockpitAudience::SendAudienceUpdate() {
  const Packet::AudienceUpdate update{++updateFrame, targetPlayer->GetObjectId()};
  const bool hasChanged = std::exchange(lastObjectId, update.objectId) != update.objectId;
  sendingTimer += Time::Delta();
  const bool isDue = sendingTimer >= BattleParams().environment.audienceUpdateSendingInterval;
  if (isDue) sendingTimer = 0;
  if (isDue || hasChanged) battle->battleClient->Link().Send(update);
  // A datagram may be lost, and the next regular one is some time away.
  if (hasChanged) battle->battleClient->Link().Send(update);
}

// --- Leaving ---

Task<> CockpitAudience::ConfirmLeaveBattle() {
  uiBattleAudience->buttonNext->SetInteractable(false);
  const Finally restore([button = uiBattleAudience->buttonNext] {
    if (button) button->SetInteractable(true);
  });
  const std::string question = TextOf(battle->regulation.isBattleModeRank ? TextUIBattle::LEAVE_ROOM_RANK_BATTLE
                                                                          : TextUIBattle::LEAVE_ROOM_OTHER_BATTLE);
  const Task<bool> asking = DialogHelper::ShowConfirmDialog(question, "OK", "CANCEL", UI::Canvas::System);
  const Finally close([&asking] { asking.Cancel(); });
  while (!asking.IsDone() && !IsBattleResultStarted()) co_await NextFrame();
  if (IsBattleResultStarted() || asking.HasFailed() || !asking.Result()) co_return;

  if (battle->regulation.isOnline) co_await AnnounceLeaving().EndWith(this);
  battle->battleResult->StartExitResult();
}

Task<> CockpitAudience::AnnounceLeaving() {
  const Ref<LocalPlayer> own = battle->battleClient->localPlayer;
  const Ref<PlayerClient> twin = battle->battleClient->GetPlayer(LocalPlayerId());
  if (!own || !twin) co_return;
  const Ref<UILoading> loading = UIManager::I()->uiLoading;
  loading->Open(0);
  const Finally close([&loading] {
    if (loading) loading->Close();
  });

  // Updates are datagrams, so it is said until it is answered.
  own->isDeadLeaveRoom = true;
  for (float waited = 0; !twin->isResultReceived && !IsBattleResultStarted() && waited < EarlyResultPatienceSeconds;
       waited += Time::Delta()) {
    ++own->localTimeCount;
    own->SendPlayerUpdate();
    co_await NextFrame();
  }
}

}  // namespace Qel
