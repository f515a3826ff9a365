#pragma once

#include "engine/scene/Component.h"

namespace Qel {

class UICameraEffect;

// A screen's switch for the blur behind it. It stands on the view's container.
class BlurHelper final : public Component {
 public:
  // That of the interface camera; empty if there is none.
  static Ref<UICameraEffect> Effect();

  void Fields(FieldVisitor& f) override;
  // Without a time, at once.
  void BlurOn(float time = 0) { Switch(true, time); }
  void BlurOff(float time = 0) { Switch(false, time); }
  // What it has asked for last.
  bool IsBlurOn() const { return isBlurOn; }

 private:
  void Switch(bool on, float time);

  bool blurEnable = true;
  bool isBlurOn = false;
};

}  // namespace Qel
