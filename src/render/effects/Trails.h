#pragma once

#include <string>

#include "core/pools/Recyclable.h"
#include "engine/gpu/Material.h"

// The components that control an effect's TrailRenderer.
namespace Qel {

class TrailRenderer;

// Clears every trail at or below `object`. Call it after teleporting the object.
void ResetTrails(const SceneObject& object);

// Clears a pooled effect's trails when it is reused, so that no trail leads back to its last position.
class ReuseTrailRenderer : public Recyclable {
 public:
  bool IsActive() const override { return object->IsActiveSelf(); }
  void Resume() override;
};

// Fades a trail in, holds it, and fades it out, each time that it is switched on.
class FxTrailFade : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  float fadeInTime = 0.1f;
  float stayTime = 1;
  float fadeOutTime = 0.7f;
  Ref<TrailRenderer> trailRenderer;  // empty: the first one at or below its object
  std::string materialColorPropertyName = "_TintColor";
  bool isIgnoreTimeScale = false;
  bool isReuse = false;  // it was switched on before, so the next time clears the trail

 private:
  void OnEnable() override;
  void WriteAlpha(float alpha);

  float timeElapsed = 0;
  float stayEndTime = 0;
  float fadeOutEndTime = 0;
  float percent = 0;  // the alpha that was written last
  Color color;
  PropertyId shaderPropId = "_TintColor";
  AssetRef<Material> trailRendererMaterial;  // empty if it lacks the property
};

// Lets a charging weapon grow the trail of its projectile, and the cap at its head.
class TrailCapScaler : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  void SetTrailRendererScale(float width, float time);
  void SetCapScale(float capScale);

  Ref<TrailRenderer> trailRenderer;
  Ref<SceneObject> capObject;
};

}  // namespace Qel
