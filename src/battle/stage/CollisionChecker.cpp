/*
 * Keeps a list of the colliders inside a trigger, fed by its enter and exit calls. Counts filters
 * by layer and tag before the list or an event is touched. OnCreate has to run first, since it
 * builds the layer mask and finds the collider that GetWallNormal needs.
 */
#include "battle/stage/CollisionChecker.h"

#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"

namespace Qel {
namespace {

const Registered<CollisionChecker> registered;

constexpr float WallSearchReach = 5;

bool TakesPart(const Ref<Collider>& collider) { return collider && collider->IsActiveAndEnabled(); }

}  // namespace

void CollisionChecker::Fields(FieldVisitor& f) {
  f("checkTag", checkTag);
  f("checkLayerNames", checkLayerNames);
}

void CollisionChecker::OnCreate() {
  ApplyCheckLayer();
  collider = object->Get<Collider>();
}

void CollisionChecker::ApplyCheckLayer() {
  // Starting from an empty mask drops the layers of an earlier call.
  checkLayers = {};
  for (const std::string& name : checkLayerNames) checkLayers = checkLayers | LayerMask::Of(Layers::Named(name));
}

bool CollisionChecker::IsEnter() const { return std::ranges::any_of(hitColliders, &TakesPart); }

Vec3 CollisionChecker::GetWallNormal(const Collider& other) const {
  const Vec3 forward = other.object->Forward();
  // The ray starts five metres behind `other` and runs for ten, so it can meet the surface from
  // outside even when `other` is already inside.
  const Ray ray{other.object->Position() - forward * WallSearchReach, forward};
  const RaycastHit hit = collider->Raycast(ray, 2 * WallSearchReach);
  return hit ? Normalized(hit.normal) : object->Forward();
}

bool CollisionChecker::Counts(const Collider& other) const {
  return checkLayers.Contains(other.object->Layer()) && (checkTag.empty() || other.object->tag == checkTag);
}

void CollisionChecker::OnTriggerEnter(Collider& other) {
  if (!Counts(other)) return;
  // A collider that is switched off sends no exit, and enters again when it is switched on.
  std::erase_if(hitColliders, [&](const Ref<Collider>& each) { return !TakesPart(each) || each.Get() == &other; });
  // Listed before the event is raised, so a handler already finds it in HitColliders; on exit it
  // is likewise gone beforehand.
  hitColliders.emplace_back(&other);
  onTriggerEnter(other);
}

void CollisionChecker::OnTriggerStay(Collider& other) {
  if (Counts(other)) onTriggerStay(other);
}

void CollisionChecker::OnTriggerExit(Collider& other) {
  if (!Counts(other)) return;
  std::erase_if(hitColliders, [&](const Ref<Collider>& each) { return each.Get() == &other; });
  onTriggerExit(other);
}

}  // namespace Qel
