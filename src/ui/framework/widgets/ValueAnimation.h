#pragma once

#include "engine/scene/Component.h"

namespace Qel {

class FillableGraphic;

// Moves a number to another, slowly at both ends, and then removes itself. Add it to the object of what it shows.
class ValueAnimation : public Component {
 public:
  // In seconds of game time. A second call replaces the first.
  void StartAnimation(float from, float to, float duration);
  void FrameStep() override;

 private:
  virtual void SetValue(float value) = 0;

  float fromValue = 0;
  float toValue = 0;
  float duration = 0;
  float now = 0;
};

// A text such as "37%".
class TextCountingAnimation final : public ValueAnimation {
  void SetValue(float value) override;
};

// How far a picture or a shape is filled.
class ImageFillAnimation final : public ValueAnimation {
 public:
  // From what the gauge shows now.
  static void Start(const FillableGraphic& gauge, float to, float duration);

 private:
  void SetValue(float value) override;
};

}  // namespace Qel
