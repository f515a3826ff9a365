/*
 * Swaps the model of one user's gang and plays its idles, reactions, emotes and voice lines.
 * Change hides the current model behind an effect, awaits the new one and replaces the old one
 * when that has succeeded. As calls can overlap, changeCount tells a waiting call whether a newer
 * one has started. The other methods work on `actor`, which may be null, and so check it first.
 */
#include "home/stage/HomePlayer.h"

#include "actor/ActorPlayer.h"
#include "assets/ResourceManager.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/base/Random.h"
#include "home/stage/HomeActor.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"
#include "shell/GameManager.h"

namespace Qel {

Task<bool> HomePlayer::ChangeActorAsync(::common::Character next) {
  co_return co_await Change(ProtocolEx::ToBattle(next));
}

Task<bool> HomePlayer::Change(Game::Character next) {
  // Without a model the same gang is built again, so a failed first attempt can be repeated.
  if (actor && next == character) co_return false;
  const int change = ++changeCount;
  character = next;
  HideActor();
  // An existing model keeps its pose until its successor is ready.
  if (!actor) StandInPlace();  // the player's balloon is there already

  co_await ResourceManager::I()->GetOrLoadAsset<Template>("Actors/Common/shadow_effect", "prefab");
  const Ref<ActorPlayer> made = co_await AssembleHomeActor(next, object);
  // If a second call begins while the first waits, the first finds 1 against a count of 2. It
  // discards its own model and leaves the effect and the hidden actor to the second.
  if (change != changeCount) {
    if (made) Destroy(made->object);
    co_return false;
  }
  // Comes before the check of `made`, so that the effect stops and the old model is visible again
  // even if there is no new one.
  ShowActor();
  if (!made) {
    // Back to the gang that is really shown. Otherwise the check at the top would take a second
    // try at the failed gang for one already done.
    if (actor) character = actor->character;
    co_return false;
  }
  if (actor) Destroy(actor->object);
  actor = made;
  actor->SetShadowType(Actor::ShadowType::Effect);
  // Needed even after the earlier call: the gang's own settings can be found now that its
  // resources are loaded.
  StandInPlace();
  Idle();
  co_return true;
}

void HomePlayer::HideActor() {
  constexpr Vec3 Middle = {0, 0.9f, 0};
  const AssetRef<BattleParamSettings> settings = GameManager::I()->Settings<BattleParamSettings>();
  // While the street itself loads, the effect isn't there yet. The loading screen covers the street then.
  if (settings && !loadingEffect && ResourceManager::I()->GetAsset<Template>(settings->player.fxLoading.fxPath)) {
    loadingEffect = settings->player.fxLoading.Play(*object, {.selfManageFx = true}, Middle);
  }
  if (!actor) return;
  actor->SetRendererEnable(false, /*includeWeapon=*/true);
  actor->SetShadowEnable(false);
}

void HomePlayer::ShowActor() {
  Game::Fx::Stop(loadingEffect, /*moveSceneRoot=*/false);
  if (!actor) return;
  actor->SetRendererEnable(true, /*includeWeapon=*/true);
  actor->SetShadowEnable(true);
}

// Reads `character`, which must be set to the new gang before this is called.
void HomePlayer::StandInPlace() const {
  const AssetRef<HomeGangSettings> settings = HomeGangSettings::Of(character.characterId);
  const HomeGangSettings::GangPosition& stand = settings->GetGangPosition(place);
  object->SetPose(stand.position, FromEuler(stand.rotation));
  object->SetLocalScale(stand.scale);
}

void HomePlayer::Idle() const {
  if (!actor) return;
  if (place == HomeLobbyPlace::CENTER) actor->IdleCenter();
  if (place == HomeLobbyPlace::LEFT) actor->IdleLeft();
  if (place == HomeLobbyPlace::RIGHT) actor->IdleRight();
}

void HomePlayer::OnTouched() {
  constexpr int ReactionCount = 4;
  if (!UserManager::I()->IsMySelf(userId) || !actor || !actor->IsHomeIdle() || actor->IsInTransition()) return;
  const int reaction = Random::Shared().Range(0, ReactionCount);
  actor->TouchReaction(reaction);
  OnStartTouchReaction(reaction);
}

Task<> HomePlayer::PlayEmotion(int32_t battleEmotionId) const {
  constexpr float TimeToBegin = 0.75f;
  // Ids are passed on lowered by one: emote 1 becomes 0.
  if (!actor || !actor->SetEmotion(battleEmotionId - 1)) co_return;
  actor->SetTrigger(Actor::hash_trg_state_emotion);
  // The loop below ends as soon as the emote's tag is missing, so the animator first gets time to
  // enter that state.
  co_await NextTime(TimeToBegin);
  while (actor && actor->IsTagEmotion()) co_await NextFrame();
  // Idle checks `actor` itself, so this does nothing if the model has gone during the emote.
  Idle();
}

void HomePlayer::PlayHomeLoginVoice() const {
  if (!actor) return;
  actor->SetFacialHome();
  Say(SoundDefine::VoiceGroupId::Home_Start);
}

void HomePlayer::Say(SoundDefine::VoiceGroupId line) const {
  if (const Ref<CharacterVoicePlayer> voice = Voice()) voice->Play(line);
}

Ref<CharacterVoicePlayer> HomePlayer::Voice() const {
  return actor ? actor->object->Get<CharacterVoicePlayer>() : nullptr;
}

}  // namespace Qel
