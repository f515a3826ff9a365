/*
 * Draws a sprite as a flat mesh in its object's XY plane. ShownSize gives the size in units that
 * both the bounds and the mesh follow. Submit lays the slices out in pixels, and its matrix scales
 * them to units.
 */
#include "engine/effects/SpriteRenderer.h"

#include "engine/fields/Fields.h"
#include "engine/render/RenderPipeline.h"

namespace Qel {
namespace {

const Registered<SpriteRenderer> registered;

}  // namespace

void SpriteRenderer::Fields(FieldVisitor& f) {
  Renderer::Fields(f);
  f("sprite", sprite);
  f("color", color);
  f("pixelsPerUnit", pixelsPerUnit);
  f("drawMode", drawMode);
  f("size", size);
}

Vec2 SpriteRenderer::ShownSize() const {
  if (!sprite || !(pixelsPerUnit > 0)) return {};
  return drawMode == SpriteDrawMode::Sliced ? glm::max(size, 0.0f) : sprite->Size() / pixelsPerUnit;
}

Bounds SpriteRenderer::WorldBounds() const {
  return Bounds{{}, Vec3(ShownSize() / 2.0f, 0)}.Transformed(object->LocalToWorld());
}

void SpriteRenderer::Submit(const CameraFrame&, DrawList& list) {
  // Zero also means no sprite or a pixelsPerUnit that isn't positive, so the code below can use
  // both.
  if (ShownSize() == Vec2()) return;
  const Sprite::Region region = sprite->RegionFor(sprite->Size());
  if (!region.texture) return;

  mesh.Clear();
  // A size of 2 at 100 pixels per unit spans -100 to 100 here, and the matrix divides by 100
  // again.
  const Vec2 half = ShownSize() * pixelsPerUnit / 2.0f;
  for (const Sprite::Slice& slice : sprite->Slices(Rect::MinMax(-half, half), region.uv)) {
    if (slice.IsEmpty()) continue;
    const Rect& rect = slice.rect;
    mesh.AddQuad(Vec3(rect.Center(), 0), Axis::Right * rect.width, Axis::Up * rect.height, color, slice.uv);
  }
  properties.Set("_MainTex", *region.texture);
  mesh.Submit(list, MaterialAt(0) ? MaterialAt(0) : &RenderPipeline::I()->SharedMaterial("Effect"),
              object->LocalToWorld() * Compose({}, {}, Vec3(1 / pixelsPerUnit)));
}

}  // namespace Qel
