#pragma once

#include "engine/render/Renderer.h"

namespace Qel {

// Projects its material's picture along its object's forward axis onto the opaque surfaces within a box: a stain, a
// blob shadow, an area ring. The material's shader is "Decal", or one like it.
class Projector : public Renderer {
 public:
  void Fields(FieldVisitor& f) override;

  Bounds WorldBounds() const override {
    return Bounds{center, glm::abs(size) / 2.0f}.Transformed(object->LocalToWorld());
  }
  void Submit(const CameraFrame& frame, DrawList& list) override;

  // The box, in its object's space.
  Vec3 size{1, 1, 1};
  Vec3 center;
};

}  // namespace Qel
