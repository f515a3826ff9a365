#pragma once

#include "engine/base/Curve.h"
#include "engine/scene/Component.h"
#include "shell/settings/Config.h"

namespace Qel {

class Camera;
class Volume;

// Blurs all that its camera, and those before it, have drawn. It stands on the interface camera, with a volume whose
// profile has a BlurVolume; the camera's post-processing is on only for as long as there is a blur.
class UICameraEffect final : public Component, public IConfigEventHandler {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  void BlurOn() { Jump(1); }
  void BlurOff() { Jump(0); }
  // Fades in, or with `reverse` out, in real time. On a quality level without post-processing it is done at once.
  void Begin(float playTime, bool reverse);
  // From 0 to 1.
  float Strength() const { return strength; }

  void OnConfigChanged(const Config& config) override;

 private:
  void OnStart() override;
  void Jump(float newStrength);
  void Show() const;

  Ref<Camera> camera;
  Ref<Volume> postProcessVolume;
  Curve blurSizeCurve = Curve::Constant(1);
  float maxBlurSize = 4;

  bool enableByConfig = true;
  float strength = 0;
  float changePerSecond = 0;
};

}  // namespace Qel
