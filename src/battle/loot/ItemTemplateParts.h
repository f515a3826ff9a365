#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

// Small components that restart an item's animation each time the item is reused.
namespace Qel {

// Sets its target to `fromScale` when it is enabled, and to `toScale` after `time`. It then disables itself.
class ChangeScaleOnTime : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<SceneObject> targetTransform;
  Vec3 fromScale{1, 1, 1};
  Vec3 toScale{1, 1, 1};
  float time = 0;  // seconds

 private:
  void OnEnable() override;

  float elapsedTime = 0;
};

// Enables its targets whenever it is enabled itself.
class EnableComponentsWhenEnabled : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  std::vector<Ref<Component>> targetComponents;

 private:
  void OnEnable() override;
};

}  // namespace Qel
