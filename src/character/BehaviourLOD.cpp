/*
 * Switches a list of components on or off whenever the object's CustomCulling reports a new state.
 */
#include "character/BehaviourLOD.h"

#include "engine/fields/Fields.h"
#include "render/culling/CustomCulling.h"

namespace Qel {
namespace {

const Registered<BehaviourLOD> registered;

}  // namespace

void BehaviourLOD::Fields(FieldVisitor& f) {
  f("targetBehaviours", targetBehaviours);
  f("disableWhenInvisible", disableWhenInvisible);
  f("disableDistanceLevel", disableDistanceLevel);
}

void BehaviourLOD::OnCreate() {
  // GetOrAdd shares a CustomCulling that is already on the object.
  object->GetOrAdd<CustomCulling>()->onStateChanged.Add(this, &BehaviourLOD::OnStateChanged);
}

void BehaviourLOD::OnSetupComplete(ActorType actorType) {
  if (actorType == ActorType::Server) Destroy(Ref<Component>(this));
}

void BehaviourLOD::OnStateChanged(int distanceBand, bool visible) {
  // With a level of 1, band 0 leaves them on and band 1 turns them off, even if the object is
  // visible.
  const bool on = distanceBand < disableDistanceLevel && (visible || !disableWhenInvisible);
  for (const Ref<Component>& target : targetBehaviours) {
    if (target) target->SetEnabled(on);
  }
}

}  // namespace Qel
