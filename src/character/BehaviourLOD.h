#pragma once

#include "character/ActorComponent.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Enables and disables components by the distance band and visibility that the CustomCulling on its object reports.
// On the server it removes itself.
class BehaviourLOD : public Component, public IActorComponent {
 public:
  void Fields(FieldVisitor& f) override;
  void OnSetupComplete(ActorType actorType) override;

  std::vector<Ref<Component>> targetBehaviours;
  bool disableWhenInvisible = true;
  int disableDistanceLevel = 1;  // the first band in which they are off

 private:
  void OnCreate() override;
  void OnStateChanged(int distanceBand, bool visible);
};

}  // namespace Qel
