/*
 * Registers the timeline handlers of both sides and holds what the client's add: effects made
 * through the effect manager, a launch towards the reticle, and looping sounds kept at the
 * character's position. SendEffect tries one effect for each suffix and hands those that were made
 * to OnEffectMade. The handlers of spawned objects replace only Owner, so the inherited code works
 * for the player who spawned them.
 */
#include "actor/events/SideHandlers.h"

#include "actor/IActorOwner.h"
#include "audio/SoundManager.h"
#include "engine/scene/SceneObject.h"
#include "render/effects/EffectManager.h"
#include "render/movers/MoveToTarget.h"

namespace Qel {
namespace {

const Registered<TimelineEventHandlerPlayerServer, TimelineEventHandlerPlayerClient, TimelineEventHandlerBulletServer,
                 TimelineEventHandlerBulletClient, TimelineEventHandlerWeaponServer, TimelineEventHandlerWeaponClient>
    registeredHandlers;

// Asked anew each time: a spawned object gets its owner after it is made, and is used again for another.
Ref<IActorOwner> SpawnerOf(const SceneObject& object) {
  // Inactive parents count, so the owner is found even while the object is switched off.
  const Ref<IOwnedByPlayer> spawned = object.GetInParents<IOwnedByPlayer>(Inactive::Include);
  return spawned ? spawned->OwningPlayer() : nullptr;
}

}  // namespace

void TimelineEventHandlerPlayerClient::FrameStep() {
  for (const LoopSeOutro& loop : loopSeOutroList) {
    if (const Ref<SoundManager> sounds = SoundManager::I())
      sounds->UpdateSeVoicePosition(loop.slotIndex, object->Position());
  }
}

Ref<SceneObject> TimelineEventHandlerPlayerClient::CreateEffect(const EffectOrder& ordered) {
  const Ref<EffectManager> effects = EffectManager::I();
  return effects ? effects->CreatePlayerEffect(Owner().Get(), ordered) : nullptr;
}

Ref<SceneObject> TimelineEventHandlerPlayerClient::SendEffect(Ref<SceneObject> base, std::string_view baseName,
                                                              const HeroPosEvent& event) {
  if (IsMuted(event)) return nullptr;
  Ref<SceneObject> effect;
  for (const std::string& suffix : FxSuffixes(event)) {
    effect = CreateEffect(base, baseName, event, EffectManager::VariantOf(event.name, suffix));
    if (effect) OnEffectMade(*effect);
  }
  // The caller gets the result of the last suffix; the effects before it are passed on only
  // through OnEffectMade.
  return effect;
}

void TimelineEventHandlerPlayerClient::OnEffectMade(SceneObject& effect) {
  const Ref<IActorOwner> owner = Owner();
  if (!owner) return;
  // Only an effect with a mover asks for the reticle. Without a position it is not launched, but
  // the owner still hears of it.
  const std::optional<Vec3> reticle = effect.Get<MoveToTarget>() ? owner->ReticleLookAtPosition() : std::nullopt;
  if (reticle) MoveToTarget::Launch(&effect, *reticle);
  owner->OnEffectPlayed(effect);
}

Ref<IActorOwner> TimelineEventHandlerBulletServer::Owner() const { return SpawnerOf(*object); }
Ref<IActorOwner> TimelineEventHandlerBulletClient::Owner() const { return SpawnerOf(*object); }

}  // namespace Qel
