/*
 * Fills in the model references that the template left empty, and keeps at most one shadow object
 * below the model.
 */
#include "battle/drones/DroneActor.h"

#include "assets/ResourceManager.h"
#include "battle/drones/DroneShared.h"
#include "engine/animation/Animator.h"
#include "engine/fields/Fields.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Template.h"

namespace Qel {

namespace {
const Registered<DroneActor> droneActorClass;
}

void DroneActor::Fields(FieldVisitor& f) {
  f("meshRenderer", meshRenderer);
  f("animator", animator);
}

void DroneActor::OnCreate() {
  // Only an empty reference is searched for, so one set by the template wins.
  if (!meshRenderer) meshRenderer = object->GetInChildren<MeshRenderer>();
  if (!animator) animator = object->GetInChildren<Animator>();
  owner = object->GetInParents<DroneShared>();
}

void DroneActor::SetShadow(Actor::ShadowType type) {
  shadowType = type;
  // The old shadow goes first, and the reference is emptied with it, so None or a failed lookup
  // leaves no dangling shadow.
  Destroy(std::exchange(shadowObject, nullptr));
  if (type == Actor::ShadowType::None) return;
  const AssetRef<Template> shadow = ResourceManager::I()->GetAsset<Template>(
      type == Actor::ShadowType::Effect ? "Actors/Common/shadow_effect" : "Actors/Common/decal_shadow");
  if (shadow) shadowObject = Instantiate(shadow, object);
}

}  // namespace Qel
