#pragma once

#include "engine/scene/SceneObject.h"

// Components that change the stage's light while they are enabled. The stage's own values are restored when the last
// component of a kind is disabled.
namespace Qel {

// Turns, recolours and dims the sun. When it is disabled, the sun fades back.
class DirectionalLightController : public Component {
 public:
  enum class AngleType { None = -1, Relative, RelativeIgnorePitch, Local, World };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  AngleType angleType = AngleType::Relative;
  Vec3 angle;
  bool changeColor = false;
  Color color;
  bool changeIntensity = false;
  float intensity = 1;
  float endFadeTime = 0.9f;
  bool disableStageColorOffset = false;

 private:
  void OnEnable() override;
  void OnDisable() override;
};

// Overrides the fog. Its values may be animated.
class FogController : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  bool enable = true;
  Color color;
  float density = 0;

 private:
  void OnEnable() override;
  void OnDisable() override;
};

// Adds a colour to everything that the shader "Toon" draws, as _StageColorOffset. The first component that is enabled
// owns the offset.
class SetStageColorOffset : public Component {
 public:
  // These two enable and disable the component that owns the offset.
  static void EnableStageColorOffset();
  static void DisableStageColorOffset();

  void Fields(FieldVisitor& f) override;

  Color color{0, 0, 0, 1};

 private:
  void OnEnable() override;
  void OnDisable() override;
};

// A developer's probe: samples the ambient light that falls on a surface which faces `sampleDirection`.
class LightProbeDebugComponent : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Vec3 sampleDirection = Axis::Up;
  Color currentColor;
  float colorR = 0;
  float colorG = 0;
  float colorB = 0;
  float gizmoSize = 1;    // the radius of the gizmo
  bool drawGizmo = true;  // the renderer on its object, a ball of diameter 1, shows the colour
};

}  // namespace Qel
