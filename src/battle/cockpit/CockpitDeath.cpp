// The steps that follow the knock-out of the viewed player. Each kind of cockpit has its own sequence of them.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/cockpit/KillCameraController.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/hud/audience/UIBattleViewModeCount.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "core/helpers/Vectors.h"
#include "engine/rig/FollowTransform.h"
#include "online/masterdata/texts/Texts.h"
#include "render/scene/SeeThrough.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Motions.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

// Provides the steps that follow a knock-out: naming the killer, announcing the cause, turning the
// camera, choosing whom to watch next and fading out and in. The timed steps start their effect at
// once and return a wait of the configured length, so the caller has to await each one to keep the
// sequence. Lengths come from the kill camera controller, or from a default DieEvent without one.
KillCameraController::DieEvent TimesOf(const Ref<KillCameraController>& controller) {
  return controller ? controller->dieEvent : KillCameraController::DieEvent();
}

// The missing killer is handled first because the later cases read the killer's id and name.
std::string CauseOfDeathText(const PlayerShared& victim, const Ref<PlayerClient>& killer) {
  if (!killer) return TextOf(TextUIBattle::DEATH_UNKNOWN);
  if (killer->GetObjectId() == victim.GetObjectId()) return TextOf(TextUIBattle::DEATH_BY_SELF);
  return TextOf(TextUIBattle::DEATH_BY_PLAYER, killer->userData.name);
}

}  // namespace

Ref<PlayerClient> Cockpit::GetKiller() const {
  // The result is null without a viewed player or a recorded cause of dying.
  if (!targetPlayer || !targetPlayer->causeOfDying) return nullptr;
  return battle->battleClient->GetPlayer(targetPlayer->causeOfDying->ownerObjectId);
}

// A targetPlayer must be bound, as the text is built from it. The killer is returned so that the
// caller can hand it to the later steps.
Ref<PlayerClient> Cockpit::PlayCauseOfDeath() const {
  const Ref<PlayerClient> killer = GetKiller();
  const std::string cause = CauseOfDeathText(*targetPlayer, killer);
  if (uiBattleAnnounce) {
    // It replaces the knock-outs of others that are still shown or waiting.
    uiBattleAnnounce->Clear(UIBattleAnnounce::Type::CauseOfDeath);
    uiBattleAnnounce->Play(UIBattleAnnounce::Type::CauseOfDeath, UIBattleAnnounce::Attr::None, cause,
                           "Sound/VOICE/Battle/vo_gc002_game_annihilated_01");
  }
  if (!IsAudience() && uiBattleViewModeCount) uiBattleViewModeCount->ReadyToPlay(cause);
  return killer;
}

bool Cockpit::IsWatchable(const Ref<PlayerClient>& player) {
  // An enemy killer fails here, so GetTargetPlayer does not pick one as the next player to watch.
  return player && !player->IsEnemy() && !player->IsKnockOut();
}

Ref<PlayerClient> Cockpit::GetAliveSameTeamMember() const {
  const Ref<LocalPlayer> own = battle->battleClient->localPlayer;
  // A solo player has no mates to follow, and without a local player there is no team to compare
  // with.
  if (!own || own->isSolo) return nullptr;
  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    if (IsWatchable(player) && player->teamId == own->teamId && !player->IsLocalPlayer()) return player;
  }
  return nullptr;
}

// Candidates are tried in order: a living team mate, the killer, then the watchable player with
// the most gold. If nobody qualifies, the view stays on currentTarget.
Ref<PlayerClient> Cockpit::GetTargetPlayer(Ref<PlayerClient> currentTarget, Ref<PlayerClient> killer) const {
  if (const Ref<PlayerClient> mate = GetAliveSameTeamMember()) return mate;
  if (IsWatchable(killer)) return killer;
  Ref<PlayerClient> richest;
  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    if (!IsWatchable(player)) continue;
    // The strict comparison keeps the earlier player on a tie: with 300, 500 and 500 gold, the
    // second is chosen.
    if (!richest || player->status.gold.Value() > richest->status.gold.Value()) richest = player;
  }
  return richest ? richest : currentTarget;
}

Task<> Cockpit::StartKillCamera(Ref<KillCameraController> controller, Ref<PlayerClient> killer) {
  // When the local player is the killer, the controller plays without a killer and the camera is
  // not turned.
  if (killer && killer->IsLocalPlayer()) killer = nullptr;
  if (controller) controller->Play(*this, killer);
  if (controller && killer) {
    // The killer is seen from the victim's side, and so from the front.
    targetCameraYawWalkToIdle = NoYaw;
    targetCameraYaw = YawOf(killer->GetOwnerPosition() - targetPlayer->GetOwnerPosition());
    lookPointFollowTransform->target = killer->object;
    if (seeThrough) seeThrough->subject = killer->object;
  }
  return Motions::Wait(TimesOf(controller).dieAnnouncePhaseDuration);
}

Task<> Cockpit::StartFadeOut(Ref<KillCameraController> controller, float loadingUIDelayTime, std::string textMessage) {
  const float seconds = TimesOf(controller).fadeOutDuration;
  UIManager::I()->uiTransitionFade->Begin({.time = seconds,
                                           .colorType = UITransitionFade::ColorType::Black,
                                           .loadingUIDelayTime = loadingUIDelayTime,
                                           .textMessage = std::move(textMessage)});
  // The flag holds from the start of the fade-out until StartFadeIn begins, and so covers the
  // black screen in between as well as the fade itself.
  isFadingOut = true;
  return Motions::Wait(seconds);
}

Task<> Cockpit::StartFadeIn(Ref<KillCameraController> controller) {
  const float seconds = TimesOf(controller).fadeInDuration;
  UIManager::I()->uiTransitionFade->End(seconds);
  isFadingOut = false;
  return Motions::Wait(seconds);
}

}  // namespace Qel
