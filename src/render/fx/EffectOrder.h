#pragma once

#include <string_view>

#include "engine/base/Math.h"
#include "engine/object/Ref.h"

namespace Qel {

class SceneObject;

// One effect to be made.
struct EffectOrder {
  std::string_view path;  // of a template that is loaded. The text must outlive the order
  Vec3 position;          // these two in the world, whatever the parent
  Quat rotation;
  Vec3 scale{1, 1, 1};  // times the template's own
  Ref<SceneObject> parent;
  bool selfManage = false;  // a fresh instance, which is the caller's and is never used again
};

}  // namespace Qel
