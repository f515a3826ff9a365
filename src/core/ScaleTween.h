#pragma once

#include <functional>

#include "engine/scene/SceneObject.h"

namespace Qel {

// Moves an object's local scale between two values, in real time. Any object may carry it.
class ScaleTween : public Component {
 public:
  using Callback = std::function<void(Ref<SceneObject>)>;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  void Play(Ref<SceneObject> newTarget, const Vec3& newFrom, const Vec3& newTo, float seconds, bool forward,
            Callback onEnd = {}, Ref<SceneObject> argument = nullptr);
  // Again, with the same target, scales and duration. `onEnd` gets `argument`, or the target if that is missing.
  void Play(bool forward, Callback onEnd = {}, Ref<SceneObject> argument = nullptr);

  bool IsPlay() const { return isPlay; }
  bool IsComplete() const { return isComplete; }

 private:
  void Finish();

  Ref<SceneObject> target;
  Vec3 from;
  Vec3 to;
  float duration = 0;
  bool isForward = true;
  bool isPlay = false;
  bool isComplete = false;
  Callback callback;
  Ref<SceneObject> callbackArgument;
  float elapsed = 0;
};

}  // namespace Qel
