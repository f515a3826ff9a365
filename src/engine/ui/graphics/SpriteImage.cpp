/*
 * Turns sprites and textures into quads. SpriteImage chooses the area, asks the sprite for a
 * region that suits its size on screen, and adds the slices, first for the shadow and then for
 * itself; the base class cuts the result to the fill amount. SpriteAlphaAt goes the opposite way,
 * from a point back to a pixel. RawImage skips all this and draws a single quad.
 */
#include "engine/ui/graphics/SpriteImage.h"

#include "engine/ui/canvas/Mask.h"

namespace Qel {
namespace {

const Registered<SpriteImage, RawImage, HitArea> registered;

Rect Fitted(const Rect& room, Vec2 proportions) {
  // The smaller scale wins: a square sprite in a room of 200 by 100 becomes 100 by 100, in the
  // middle.
  const Vec2 scales = room.Size() / proportions;
  const Vec2 half = proportions * std::min(scales.x, scales.y) * 0.5f;
  return Rect::MinMax(room.Center() - half, room.Center() + half);
}

void AddSlices(UiMesh& mesh, const Rect& rect, const Color& color, const Sprite& sprite, const Rect& uv) {
  for (const Sprite::Slice& slice : sprite.Slices(rect, uv)) {
    if (!slice.IsEmpty()) mesh.AddQuad(slice.rect, color, slice.uv);
  }
}

}  // namespace

void SpriteImage::Fields(FieldVisitor& f) {
  FillableGraphic::Fields(f);
  f("sprite", sprite);
  f("preserveAspect", preserveAspect);
  f("shadow", shadow);
}

void SpriteImage::SetSprite(AssetRef<Sprite> newSprite) {
  if (!Reshape(sprite, newSprite)) return;
  if (const Ref<Mask> mask = object->Get<Mask>()) mask->OnMoved();  // it clips only with a sprite
}

void SpriteImage::SetNativeSize() {
  if (sprite) Rectangle().SetSize(sprite->Size());
}

Rect SpriteImage::AreaOf(const Sprite& shown) const {
  return preserveAspect ? Fitted(Rectangle().LocalRect(), shown.Size()) : Rectangle().LocalRect();
}

float SpriteImage::SpriteAlphaAt(Vec2 point) const {
  const Sprite* shown = ShownSprite();
  if (!shown) return 0;
  // With the unit square as uv, the slices give shares of the sprite, as AlphaAt wants them. The
  // fill amount is not considered, so parts that are cut away still count.
  for (const Sprite::Slice& slice : shown->Slices(AreaOf(*shown), {0, 0, 1, 1})) {
    if (slice.IsEmpty() || !slice.rect.Contains(point)) continue;
    return shown->AlphaAt(slice.uv.Min() + slice.uv.Size() * (point - slice.rect.Min()) / slice.rect.Size());
  }
  return 0;
}

Texture* SpriteImage::BuildWhole(UiMesh& mesh, float pixelsPerUnit) {
  const Sprite* shown = ShownSprite();
  if (!shown) {
    if (GetColor().a > 0) mesh.AddQuad(Rectangle().LocalRect(), GetColor());
    return nullptr;
  }
  const Rect rect = AreaOf(*shown);
  const bool isSliced = shown->Border() != Insets();
  // A sliced sprite is asked for at its own size, at which its borders are shown; stretching the
  // panel then needs no new raster.
  const Sprite::Region region = shown->RegionFor((isSliced ? shown->Size() : rect.Size()) * pixelsPerUnit);
  if (!region.texture) return nullptr;

  if (shadow) {
    AddSlices(mesh, Rect::MinMax(rect.Min() + shadow->offset, rect.Max() + shadow->offset),
              shadow->color.WithAlpha(shadow->color.a * GetColor().a), *shown, region.uv);
  }
  AddSlices(mesh, rect, GetColor(), *shown, region.uv);
  return region.texture;
}

void RawImage::Fields(FieldVisitor& f) {
  Graphic::Fields(f);
  f("texture", texture);
  f("uvRect", uvRect);
}

Texture* RawImage::BuildMesh(UiMesh& mesh, float) {
  mesh.AddQuad(Rectangle().LocalRect(), GetColor(), texture ? uvRect : Rect());
  return texture.Get();
}

}  // namespace Qel
