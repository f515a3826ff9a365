/*
 * Supplies the default behaviour of a client's replica: taking the pose from a record, playing
 * effects out at the end, finding the record's target and looping a sound. PlayEnding starts the
 * out phases and IsEndingPlaying then watches the same effects, which keeps the replica alive
 * until they finish.
 */
#include "battle/kits/common/ReplicaBullet.h"

#include "audio/SeEmitter.h"
#include "battle/client/BattleClient.h"
#include "battle/player/PlayerShared.h"
#include "render/effects/InOutEffect.h"

namespace Qel {

void ReplicaBulletBase::ReadRecord(const Packet::BulletSync& record) {
  object->SetPose(Unpack(record.position), FromEuler(Unpack(record.rotation)));
}

void ReplicaBulletBase::PlayEnding() {
  for (const Ref<InOutEffect>& effect : object->GetAllInChildren<InOutEffect>()) {
    // One that stands on the replica itself must not take the replica with it.
    if (effect->object == object) effect->destroyWhenOut = false;
    effect->PlayOut(/*reset=*/true, 0);
  }
}

bool ReplicaBulletBase::IsEndingPlaying() const {
  return std::ranges::any_of(object->GetAllInChildren<InOutEffect>(), [](const Ref<InOutEffect>& effect) {
    // An inactive or disabled effect counts as finished, so it can't hold up the destruction of
    // the replica.
    return effect->IsActiveAndEnabled() && effect->IsPlayingOut();
  });
}

Ref<AimTarget> ReplicaBulletBase::TargetOf(const Packet::BulletSync& record) const {
  // Players are tried first, and an id that matches none is looked up among the other objects.
  if (const Ref<PlayerShared> player = battleClient->GetPlayerOrLocalPlayer(record.targetId)) return player;
  return battleClient->GetObject<AimTarget>(record.targetId);
}

void ReplicaBulletBase::PlayLoop(std::string_view path) {
  SeEmitter& emitter = *object->GetOrAdd<SeEmitter>();
  emitter.option.enableWorldPosition = true;
  emitter.option.isAllowedDuplication = false;
  emitter.Reserve(path, /*isLoop=*/true);
}

void ReplicaBulletBase::StopLoop() {
  if (const Ref<SeEmitter> emitter = object->Get<SeEmitter>()) emitter->Cancel();
}

}  // namespace Qel
