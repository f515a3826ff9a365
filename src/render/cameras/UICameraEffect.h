#pragma once

#include "engine/base/Curve.h"
#include "engine/scene/Component.h"
#include "shell/settings/IConfigEventHandler.h"

namespace Qel {

class Camera;
class Volume;

// Blurs everything that its camera and the earlier cameras have drawn. It is attached to the UI camera, together with a
// volume whose profile has a BlurVolume. The camera's post-processing is on only while there is a blur.
class UICameraEffect final : public Component, public IConfigEventHandler {
 public:
  class BlurEffect {
   public:
    void Fields(FieldVisitor& f);
    void Update();
    void OnConfigChanged(const Config& config);

    void BlurOn() { Jump(1); }
    void BlurOff() { Jump(0); }
    // Fades the blur in, or out with `reverse`, in real time. On a quality level without post-processing it comes and
    // goes at once.
    void Begin(float playTime, bool reverse);
    // From 0 to 1.
    float Strength() const { return strength; }

   private:
    void Jump(float newStrength);
    void Show() const;

    Ref<Camera> camera;
    Ref<Volume> postProcessVolume;
    Curve blurSizeCurve = Curve::Constant(1);
    float maxBlurSize = 4;

    bool enableByConfig = true;
    float strength = 0;
    float blurDuration = 0;  // 0 while no fade runs
    bool reverseBlur = false;
  };

  void Fields(FieldVisitor& f) override { blurEffect.Fields(f); }
  void FrameStep() override { blurEffect.Update(); }
  void OnConfigChanged(const Config& config) override { blurEffect.OnConfigChanged(config); }

  BlurEffect blurEffect;

 private:
  void OnStart() override;
};

}  // namespace Qel
