#pragma once

#include "character/ActorComponent.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// Switches components by what the CustomCulling on its object reports. On a server's body it removes itself.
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
