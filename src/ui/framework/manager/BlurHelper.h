#pragma once

#include "engine/scene/Component.h"

namespace Qel {

class UICameraEffect;

// Switches the blur behind a screen. It is a component of the view's container.
class BlurHelper final : public Component {
 public:
  // Returns the effect of the UI camera, or an empty reference if there is none.
  static Ref<UICameraEffect> Effect();

  void Fields(FieldVisitor& f) override;
  // Without a time, at once.
  void BlurOn(float time = 0) { Switch(true, time); }
  void BlurOff(float time = 0) { Switch(false, time); }
  // The most recently requested state.
  bool IsBlurOn() const { return isBlurOn; }

 private:
  void Switch(bool on, float time);

  bool blurEnable = true;
  bool isBlurOn = false;
};

}  // namespace Qel
