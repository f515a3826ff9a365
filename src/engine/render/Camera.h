#pragma once

#include "engine/gpu/Texture.h"
#include "engine/object/Event.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// What a camera does with the picture of those before it.
enum class CameraClear {
  Sky,    // the Environment's, or else the background colour
  Color,  // the background colour
  Depth,  // keeps the picture and draws above it; its post-processing works on all of it
};

enum class AntiAliasing {
  None,
  Fast,         // smooths the edges that it finds in the finished picture
  Multisample,  // four samples a pixel: finer, and more expensive
};

// Looks along its object's forward axis. The enabled cameras draw every frame by rising `order`, those with a target
// first. Screen points are in its pixels from the lower left corner; their z is the distance in front of it.
class Camera : public Component {
 public:
  static constexpr std::string_view MainTag = "MainCamera";

  // The first enabled one whose object has the MainTag.
  static Ref<Camera> Main();
  // By its object's name; enabled or not.
  static Ref<Camera> Named(std::string_view name);

  void Fields(FieldVisitor& f) override;

  // Its target's, or the screen's.
  Vec2Int PixelSize() const;
  float Aspect() const;
  // Its object's scale plays no part.
  Mat4 View() const;
  Mat4 Projection() const;

  Vec3 WorldToScreen(const Vec3& point) const;
  Vec3 ScreenToWorld(const Vec3& point) const;
  // The same with x and y from 0 to 1.
  Vec3 WorldToViewport(const Vec3& point) const;
  Vec3 ViewportToWorld(const Vec3& point) const;
  // From the near plane.
  Ray ScreenToRay(const Vec2& point) const;

  // Draws at once, enabled or not: for a picture that is taken once into `target`.
  void Render();

  float fieldOfView = 60;  // from bottom to top
  bool orthographic = false;
  float orthographicSize = 5;  // half the height
  float nearClip = 0.3f;
  float farClip = 1000;

  int order = 0;
  LayerMask cullingMask = LayerMask::All();
  Ref<SceneObject> isolated;  // if set, it draws only this object and what is below it, before the sky
  CameraClear clear = CameraClear::Sky;
  Color background{0, 0, 0, 1};
  AssetRef<RenderTexture> target;  // empty: the screen

  bool postProcessing = false;
  LayerMask volumeMask = LayerMask::All();  // the volumes that its post-processing follows
  bool shadows = true;
  // These three are for a camera that clears the picture.
  AntiAliasing antiAliasing = AntiAliasing::Fast;
  bool hdr = false;       // keeps what is brighter than white, for bloom
  float renderScale = 1;  // draws so many of its pixels each way, and stretches them
};

}  // namespace Qel
