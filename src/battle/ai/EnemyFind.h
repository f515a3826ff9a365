#pragma once

#include "engine/physics/ContactListeners.h"
#include "engine/scene/Component.h"

namespace Qel {

// Shows an exclamation mark while something is inside the trigger on its object.
class EnemyFind : public Component, public ITriggerListener {
 public:
  void OnTriggerEnter(Collider& other) override { OnTriggerStay(other); }
  void OnTriggerStay(Collider&) override;
  void OnTriggerExit(Collider&) override;

 private:
  void OnCreate() override;

  Ref<SceneObject> exclamationText;
};

}  // namespace Qel
