#pragma once

#include "engine/object/Ref.h"

namespace Qel {

class SceneObject;

// Refers to one use of a pooled effect. Keep this instead of a plain reference if the effect can end by itself: the
// EffectManager may then give the same object to somebody else.
class HeldEffect {
 public:
  // Ends all holds on this object. The EffectManager calls it when it reuses the object.
  static void OnReused(SceneObject& effect);

  explicit HeldEffect(SceneObject& effect);

  // Returns null once the object has been destroyed or reused.
  Ref<SceneObject> Get() const;

 private:
  Ref<SceneObject> effect;
  int reuseCount = 0;
};

}  // namespace Qel
