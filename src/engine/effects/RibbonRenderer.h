#pragma once

#include "engine/base/Curve.h"
#include "engine/effects/EffectMesh.h"
#include "engine/render/Renderer.h"

namespace Qel {

enum class RibbonFacing {
  Camera,
  Object,  // lies flat, and is seen by whoever looks along its object's forward axis
};

// The base of lines and trails: a band through points in the world, drawn with the first material.
class RibbonRenderer : public Renderer {
 public:
  void Fields(FieldVisitor& f) override;

  Bounds WorldBounds() const override;
  void Submit(const CameraFrame& frame, DrawList& list) override;

  float widthMultiplier = 0.1f;      // metres, whatever the object's scale
  Curve width = Curve::Constant(1);  // these two go from 0 at its start to 1 at its end
  Gradient color;
  RibbonFacing facing = RibbonFacing::Camera;
  float tileLength = 0;  // the texture repeats after so many metres; 0 stretches it over the whole

 protected:
  virtual size_t PathSize() const = 0;
  virtual Vec3 PathPoint(size_t index) const = 0;

 private:
  RecycledVector<RibbonPoint> ribbon;
  EffectMesh mesh;
};

}  // namespace Qel
