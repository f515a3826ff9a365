#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// Cuts its shape out of the path mesh while it is enabled, within a few frames. It stands upright, however its
// object leans. Its fields may be set at any time; each change, and each move of 10 cm, builds some tiles anew.
class NavigationObstacle : public Component {
 public:
  enum class Form { Box, Capsule };

  void Fields(FieldVisitor& f) override;

  Form shape = Form::Box;
  Vec3 center;
  Vec3 size{1, 1, 1};   // of a box
  float radius = 0.5f;  // of a capsule, which is at least as high as it is wide
  float height = 2;
};

}  // namespace Qel
