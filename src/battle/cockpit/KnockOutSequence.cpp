/*
 * Takes a knocked-out player from the moment of defeat to watching others. Play waits for the
 * cause to arrive, announces it and runs the kill camera, then covers the screen with a countdown
 * and swaps the cockpit behind it. The interruption test is repeated after waits, because the
 * result may begin or the battle may end during each. The lookups for the killer, the cause and
 * the next player to watch work on the battle's current players and change nothing.
 */
#include "battle/cockpit/KnockOutSequence.h"

#include "battle/client/BattleClient.h"
#include "battle/cockpit/CockpitAudience.h"
#include "battle/cockpit/KillCameraController.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/audience/UIBattleViewModeCount.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Vectors.h"
#include "engine/base/Log.h"
#include "engine/render/Camera.h"
#include "engine/rig/FollowTransform.h"
#include "engine/task/Awaiters.h"
#include "online/masterdata/texts/Texts.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel::KnockOutSequence {
namespace {

constexpr const char* CountdownPath = "UI/Battle/UIBattleViewModeCount";

// Accepts an empty reference, so the killer can be tested without a check beforehand.
bool IsWatchable(const Ref<PlayerClient>& player) { return player && !player->IsEnemy() && !player->IsKnockOut(); }

bool IsInterrupted(const StateBattle& battle) { return battle.IsResultStarted() || battle.IsExiting(); }

// Returns the seconds that it takes.
float StartKillCamera(Cockpit& cockpit, Ref<PlayerClient> killer) {
  const auto controller = cockpit.camera->object->GetInChildren<KillCameraController>(Inactive::Include);
  // Without a controller the sequence keeps its rhythm by using the default length of the
  // announcement, 1 second.
  if (!controller) return KillCameraController::DieEvent().dieAnnouncePhaseDuration;
  // A player who caused their own knock-out is treated like an unknown killer, so the camera
  // neither turns nor changes its target.
  if (killer && killer->IsLocalPlayer()) killer = nullptr;
  controller->Play(cockpit, killer);
  if (killer) {
    // The killer is seen from the victim's side, and so from the front.
    const Vec3 way = killer->GetOwnerPosition() - cockpit.targetPlayer->GetOwnerPosition();
    // The other yaw target is cleared, so that it does not compete with the turn towards the
    // killer set next.
    cockpit.targetCameraYawWalkToIdle = Cockpit::NoYaw;
    cockpit.targetCameraYaw = YawOf(way);
    // The look point moves over to the killer. The interpolation that Play has just turned on
    // makes this a glide instead of a jump.
    cockpit.lookPointFollowTransform->target = killer->object;
  }
  return controller->dieEvent.dieAnnouncePhaseDuration;
}

// Replaces the playing cockpit with a watching one and retires the local player's object. The twin
// is the PlayerClient with the same object id, which goes on representing that player.
Task<> ChangeToAudience(Ref<StateBattle> battle, Ref<PlayerClient> killer) {
  const Ref<LocalPlayer> local = battle->battleClient->localPlayer;
  const Ref<PlayerClient> twin = battle->battleClient->GetPlayer(local->GetObjectId());
  const Ref<Cockpit> audience = co_await battle->ChangeCockpit<CockpitAudience>().EndWith(battle.Get());
  audience->SetLocalPlayerId(local->GetObjectId());
  // Chosen after the wait, so that someone knocked out while the cockpit was being made is not
  // picked. If nobody can be watched, the twin is shown.
  const Ref<PlayerClient> next = GetNextTarget(*battle, killer);
  audience->ChangePlayer(next ? next : twin, next ? next : twin, true);
  audience->ChangeBattleRule();
  // The local object is switched off after the new cockpit has its target, and the twin then
  // leaves local player mode.
  local->object->SetActive(false);
  twin->SetLocalPlayerMode(false);
}

}  // namespace

Ref<PlayerClient> GetKiller(const PlayerShared& victim) {
  return victim.causeOfDying ? victim.battle->battleClient->GetPlayer(victim.causeOfDying->ownerObjectId) : nullptr;
}

std::string CauseOfDeath(const PlayerShared& victim) {
  const Ref<PlayerClient> killer = GetKiller(victim);
  if (!killer) return TextOf(TextType::TextUIBattle, KeyHash("DEATH_UNKNOWN"));
  // Ids are compared instead of references, since one player can be represented by more than one
  // object.
  if (killer->GetObjectId() == victim.GetObjectId()) return TextOf(TextType::TextUIBattle, KeyHash("DEATH_BY_SELF"));
  return FormatText(TextType::TextUIBattle, KeyHash("DEATH_BY_PLAYER"),
                    std::array{FormatArgument(killer->userData.name)});
}

Ref<PlayerClient> GetAliveSameTeamMember(const StateBattle& battle) {
  const Ref<LocalPlayer> own = battle.battleClient->localPlayer;
  // A solo player has no mates, whatever the team ids say.
  if (!own || own->isSolo) return nullptr;
  for (const Ref<PlayerClient>& player : battle.battleClient->players) {
    if (IsWatchable(player) && player->teamId == own->teamId && !player->IsLocalPlayer()) return player;
  }
  return nullptr;
}

// Tries a standing team mate, then the killer, then the richest player still standing. The
// comparison of gold is strict, so a tie goes to the earlier one: with 300, 500 and 500 the second
// is chosen.
Ref<PlayerClient> GetNextTarget(const StateBattle& battle, Ref<PlayerClient> killer) {
  if (const Ref<PlayerClient> mate = GetAliveSameTeamMember(battle)) return mate;
  if (IsWatchable(killer)) return killer;
  Ref<PlayerClient> richest;
  for (const Ref<PlayerClient>& player : battle.battleClient->players) {
    if (IsWatchable(player) && (!richest || player->status.gold.Value() > richest->status.gold.Value()))
      richest = player;
  }
  return richest;
}

Task<> Play(Ref<StateBattle> battle) {
  // The cause comes with the same record as the state, and may be applied after it.
  co_await NextFrame();
  if (IsInterrupted(*battle)) co_return;
  const Ref<Cockpit> cockpit = battle->cockpit;
  const Ref<PlayerClient> killer = GetKiller(*cockpit->targetPlayer);
  // The text is built while the cockpit still shows the victim, and is used again for the
  // countdown after the kill camera.
  const std::string cause = CauseOfDeath(*cockpit->targetPlayer);
  if (cockpit->uiBattleAnnounce) {
    cockpit->uiBattleAnnounce->Play(UIBattleAnnounce::Type::CauseOfDeath, UIBattleAnnounce::Attr::None, cause,
                                    "Sound/VOICE/Battle/vo_gc002_game_annihilated_01");
  }
  const float killCameraSeconds = StartKillCamera(*cockpit, killer);
  if (killCameraSeconds > 0) co_await NextTime(killCameraSeconds);
  if (IsInterrupted(*battle)) co_return;

  // It lies on a higher canvas than the views that come and go beneath it.
  const auto count =
      co_await UIManager::I()->AddAsync<UIBattleViewModeCount>(UI::Canvas::Common, CountdownPath, battle);
  const Ref<SceneObject> cover = count->object;
  // Takes the countdown away on each way out, including an early return or an exception. The
  // manager is tested first, because it may be gone by then.
  const Finally remove([&cover] {
    if (UIManager::IsValid()) UIManager::I()->RemoveByInstance(cover);
  });
  // The cast drops the fraction, so 5.8 seconds count down from 5.
  const auto seconds = int32_t(BattleParams().environment.audienceDelayTime);
  // The cover must be fully faded in before the cockpit changes, or the swap would be seen.
  co_await count->FadeIn(cause, seconds);
  if (IsInterrupted(*battle)) co_return;
  // An exception, such as the one for a missing view, becomes an outcome here. The battle is then
  // left, since there may be no usable cockpit to go on with.
  const Outcome<void> change = co_await Try(ChangeToAudience(battle, killer).EndWith(battle.Get()));
  if (!change) {
    Log::Warning("the spectator's view could not be made: {}", Log::Describe(change.failure));
    co_return battle->Exit();
  }
  // The countdown is polled frame by frame instead of awaited, so that a result or an exit can end
  // it early.
  const Task<> counting = count->CountDown(seconds).EndWith(count.Get());
  while (!counting.IsDone() && !IsInterrupted(*battle)) co_await NextFrame();
}

}  // namespace Qel::KnockOutSequence
