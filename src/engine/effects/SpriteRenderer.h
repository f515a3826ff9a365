#pragma once

#include "engine/effects/EffectMesh.h"
#include "engine/render/Renderer.h"
#include "engine/ui/graphics/Sprite.h"

namespace Qel {

enum class SpriteDrawMode {
  Simple,  // at its own size
  Sliced,  // stretched to `size`, while its borders keep theirs
};

// Shows a sprite around its object, to whoever looks along the forward axis. Without a material it is plain and
// blended.
class SpriteRenderer : public Renderer {
 public:
  void Fields(FieldVisitor& f) override;

  Bounds WorldBounds() const override;
  void Submit(const CameraFrame& frame, DrawList& list) override;

  AssetRef<Sprite> sprite;
  Color color;
  float pixelsPerUnit = 100;
  SpriteDrawMode drawMode = SpriteDrawMode::Simple;
  Vec2 size{1, 1};

 private:
  Vec2 ShownSize() const;

  EffectMesh mesh;
};

}  // namespace Qel
