#pragma once

#include "actor/Actor.h"
#include "engine/scene/Component.h"

namespace Qel {

class Animator;
class DroneShared;
class MeshRenderer;

// On a drone's model: it knows the model's parts and its drone, and gives it a shadow.
class DroneActor : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  // Replaces the shadow. If the template of that kind isn't loaded, there is none afterwards.
  void SetShadow(Actor::ShadowType type);

  // Each may be empty. What the template doesn't name is looked for among the children.
  Ref<MeshRenderer> meshRenderer;
  Ref<Animator> animator;
  Ref<DroneShared> owner;
  Actor::ShadowType shadowType = Actor::ShadowType::None;
  Ref<SceneObject> shadowObject;

 private:
  void OnCreate() override;
};

}  // namespace Qel
