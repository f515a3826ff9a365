/*
 * Works out the region that a mask leaves visible, and the values by which a shader looks up an
 * alpha mask. Update cuts its region with that of the outer mask, which must therefore be updated
 * first. SetShaderValues relies on the matrix that Update stored.
 */
#include "engine/ui/canvas/Mask.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/graphics/Shape.h"
#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {

const Registered<Mask> registered;

void Mask::Fields(FieldVisitor& f) {
  f("by", by);
  f("showGraphic", showGraphic);
}

void Mask::OnMoved() { Canvas::MarkTreeChanged(*object); }

bool Mask::Clips() const {
  const Ref<SpriteImage> image = object->Get<SpriteImage>();
  return by != By::Alpha || (image && image->GetSprite());
}

void Mask::Update(const Mat4& worldToRoot, const Mask* outer) {
  static uint64_t lastVersion = 0;
  const Ref<Shape> shape = by == By::Shape ? object->Get<Shape>() : nullptr;
  toRoot = worldToRoot * object->LocalToWorld();
  Polygon now = Transformed(shape ? shape->Inside() : CornersOf(Rectangle().LocalRect()), toRoot);
  if (outer) now = Intersection(std::move(now), outer->region);
  // Written as a negation so that a NaN area clears the region too.
  if (const Rect bounds = BoundsOf(now); !(bounds.width * bounds.height > 0)) now.clear();
  // All masks share the counter, so no two of them get the same number for their regions.
  if (now != region) version = ++lastVersion;
  region = std::move(now);
  alphaSource = by == By::Alpha ? this : outer ? outer->alphaSource : nullptr;
}

void Mask::SetShaderValues(PropertyBlock& properties, float pixelsPerUnit) const {
  const Rect rect = Rectangle().LocalRect();
  const Ref<SpriteImage> image = object->Get<SpriteImage>();
  const Sprite::Region picture =
      image && image->GetSprite() ? image->GetSprite()->RegionFor(rect.Size() * pixelsPerUnit) : Sprite::Region();
  const Vec2 scale = picture.uv.Size() / rect.Size();
  // Takes the rectangle to the picture's part of its texture. For x from -50 to 50 and u from 0.25
  // to 0.75, the scale is 0.005 and the offset 0.5.
  const Mat4 toUv = Compose({picture.uv.Min() - rect.Min() * scale, 0}, {}, {scale, 1});
  properties.Set("_MaskMatrix", toUv * glm::inverse(toRoot));
  properties.Set("_MaskTex", AssetRef<Texture>(picture.texture));
}

}  // namespace Qel
