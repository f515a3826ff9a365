#pragma once

#include <string_view>

#include "engine/base/Math.h"
#include "engine/object/Ref.h"

namespace Qel {

class SceneObject;

// Holds an effect that shows until it is stopped, with the sound that loops meanwhile. The effect always has a parent,
// so it never outlives its owner.
class LastingEffect {
 public:
  // Stops the effect that it holds first.
  void Play(std::string_view path, SceneObject& parent, std::string_view loopSound = {});
  void Stop();
  // For a beam that is 1 m long along z.
  void Stretch(const Vec3& from, const Vec3& to) const;

  explicit operator bool() const { return bool(effect); }
  SceneObject* operator->() const { return effect.Get(); }

 private:
  Ref<SceneObject> effect;
};

}  // namespace Qel
