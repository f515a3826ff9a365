#include "engine/ui/graphics/SpriteImage.h"

namespace Qel {
namespace {

const Registered<SpriteImage, RawImage, HitArea> registered;

Rect Fitted(const Rect& room, Vec2 proportions) {
  const Vec2 scales = room.Size() / proportions;
  const Vec2 half = proportions * std::min(scales.x, scales.y) * 0.5f;
  return Rect::MinMax(room.Center() - half, room.Center() + half);
}

// Nine quads, of which those without a border are left out. Borders shrink where the rectangle is too small for them.
void AddSlices(UiMesh& mesh, const Rect& rect, const Color& color, const Sprite& sprite, const Rect& uv) {
  const auto cuts = [&sprite](const Rect& whole, Vec2 scale) {
    return std::array{whole.Min(), whole.Min() + sprite.Border().LowerLeft() * scale,
                      whole.Max() - sprite.Border().UpperRight() * scale, whole.Max()};
  };
  const auto cell = [](const std::array<Vec2, 4>& at, int x, int y) {
    return Rect::MinMax({at[x].x, at[y].y}, {at[x + 1].x, at[y + 1].y});
  };
  const auto positions = cuts(rect, rect.Size() / glm::max(sprite.Border().Total(), rect.Size()));
  const auto uvs = cuts(uv, uv.Size() / sprite.Size());
  for (int y = 0; y < 3; ++y) {
    for (int x = 0; x < 3; ++x) {
      const Rect slice = cell(positions, x, y);
      if (slice.width > 0 && slice.height > 0) mesh.AddQuad(slice, color, cell(uvs, x, y));
    }
  }
}

}  // namespace

void SpriteImage::Fields(FieldVisitor& f) {
  FillableGraphic::Fields(f);
  f("sprite", sprite);
  f("preserveAspect", preserveAspect);
  f("shadow", shadow);
}

void SpriteImage::SetNativeSize() {
  if (sprite) Rectangle().SetSize(sprite->Size());
}

Texture* SpriteImage::BuildWhole(UiMesh& mesh, float pixelsPerUnit) {
  const Sprite* shown = overrideSprite ? overrideSprite.Get() : sprite.Get();
  Rect rect = Rectangle().LocalRect();
  if (!shown) {
    if (GetColor().a > 0) mesh.AddQuad(rect, GetColor());
    return nullptr;
  }
  if (preserveAspect) rect = Fitted(rect, shown->Size());
  const bool isSliced = shown->Border() != Insets();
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
