#pragma once

#include <optional>

#include "engine/gpu/Material.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class Camera;

// The sun: it shines along its object's forward axis. Of the enabled ones, a camera takes the last to have become
// active among those that light one of its layers.
class Light : public Component {
 public:
  static Light* For(const Camera& camera);
  void Fields(FieldVisitor& f) override;

  Color color;
  float intensity = 1;
  LayerMask cullingMask = LayerMask::All();
  float shadowStrength = 1;   // 0 draws no shadow map
  float shadowDistance = 30;  // from the camera
  int shadowResolution = 1024;
  bool softShadows = true;  // four looks into the map for each pixel, and not one
};

// The ambient light, fog and sky of a scene. If several are enabled, the last to become active is used.
class Environment : public Component {
 public:
  // Also the light of a scene that has none.
  static constexpr Color UsualSky = Color::Hex(0x8f9cc4);
  static constexpr Color UsualGround = Color::Hex(0x70647c);

  static Environment* Current();
  void Fields(FieldVisitor& f) override;

  Color ambientSky = UsualSky;  // on what faces up
  Color ambientGround = UsualGround;
  Color fogColor = Color::Hex(0xb8c4dc);
  float fogDensity = 0;  // by metre
  float fogStart = 0;
  AssetRef<Material> sky;
};

// Where a light's shadow map lies for one camera.
struct ShadowView {
  // Nothing if there are to be no shadows.
  static std::optional<ShadowView> For(const Camera& camera, const Light* light);

  Mat4 view;
  Mat4 projection;
  int resolution = 0;
  float texelMetres = 0;
  float strength = 0;
  bool isSoft = false;
};

// Sets what "Shaders/Include/Lighting.glsl" reads, but for the shadows. Both may be null.
void SetLightingGlobals(PropertyBlock& globals, const Light* light, const Environment* environment);

}  // namespace Qel
