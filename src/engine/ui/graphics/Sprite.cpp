/*
 * Loads sprites and tells which part of which texture to draw for them. A sprite has either a
 * texture or a drawing, and the methods branch on that: a texture gives a fixed region, a drawing
 * is rasterized into the atlas for the size asked for. Slices then divides a target area and that
 * region alike into nine cells, so that borders keep their size.
 */
#include "engine/ui/graphics/Sprite.h"

#include <bit>

#include "engine/assets/AssetReader.h"
#include "engine/ui/canvas/Atlas.h"
#include "engine/ui/graphics/VectorPicture.h"

namespace Qel {
namespace {

// Rounds to sixteen sizes per power of two, so that a growing icon doesn't fill the atlas.
int RasterLength(float pixels) {
  constexpr float Longest = 1000;
  const auto exact = static_cast<unsigned>(std::clamp(std::round(pixels), 1.0f, Longest));
  // From 64 to 127 the step is 4, so 101 becomes 104; below 32 every length is kept. Rounding up
  // can pass Longest: 1000 becomes 1024.
  const unsigned step = std::max(std::bit_floor(exact) / 16, 1u);
  return static_cast<int>((exact + step - 1) / step * step);
}

struct SpriteFile {
  void Fields(FieldVisitor& f) {
    f("picture", picture);
    f("rect", rect);
    f("border", border);
  }

  AssetRef<Asset> picture;
  std::optional<Rect> rect;
  Insets border;
};

AssetDraft DecodeSvg(const AssetData& data) {
  // The drawing is parsed here, and the function only wraps it in a Sprite; it needs no other
  // assets.
  return {{}, [picture = std::make_shared<VectorPicture>(data.bytes)](const FieldReader::AssetFinder&) {
            return AssetRef<Asset>(MakeAsset<Sprite>(picture));
          }};
}

AssetDraft DecodeSprite(const AssetData& data) { return DraftFromJson(data, &Sprite::FromJson); }

AssetRef<Asset> Placeholder() { return MakeAsset<Sprite>(Texture::Placeholder()); }

const AssetReader svgReader(".svg", &DecodeSvg, &Placeholder);
const AssetReader spriteReader(".sprite", &DecodeSprite, &Placeholder);

}  // namespace

Sprite::Sprite(AssetRef<Texture> texture, std::optional<Rect> rect, Insets border)
    : texture(texture), rect(rect.value_or(Rect::MinMax({}, texture->Size()))), border(border) {}

Sprite::Sprite(std::shared_ptr<VectorPicture> picture, Insets border)
    : picture(picture), rect(Rect::MinMax({}, picture->Size())), border(border) {}

AssetRef<Asset> Sprite::FromJson(const Json& json, const std::string& path, const FieldReader::AssetFinder& needed) {
  SpriteFile file;
  FieldReader reader(path, needed);
  FieldKind<SpriteFile>::Read(file, json, reader);
  if (const auto texture = file.picture.As<Texture>()) return MakeAsset<Sprite>(texture, file.rect, file.border);
  // A drawing arrives as a Sprite, made by DecodeSvg or from another .sprite file. Only its
  // picture is taken over: the border comes from this file, and `rect` has no effect.
  const auto drawing = file.picture.As<Sprite>();
  if (!drawing || !drawing->picture) throw JsonError("the picture is neither a texture nor an .svg file");
  return MakeAsset<Sprite>(drawing->picture, file.border);
}

Sprite::Region Sprite::RegionFor(Vec2 pixels) const {
  if (texture) {
    const Vec2 whole = texture->Size();
    // The size asked for doesn't matter here. A rect of 64 by 64 at the origin of a 256 by 128
    // texture gives 0.25 by 0.5.
    return {texture.Get(), Rect::MinMax(rect.Min() / whole, rect.Max() / whole)};
  }
  const Vec2Int size(RasterLength(pixels.x), RasterLength(pixels.y));
  const Atlas::Entry& entry =
      Atlas::I()->Find({*this, 0, size.x, size.y}, [&] { return Atlas::Picture{picture->Rasterize(size)}; });
  return {entry.pixels.width > 0 ? &Atlas::I()->GetTexture() : nullptr, entry.uv};
}

float Sprite::AlphaAt(Vec2 share) const {
  if (!readable) {
    readable =
        texture ? texture->ReadPixels() : picture->Rasterize({RasterLength(rect.width), RasterLength(rect.height)});
  }
  const Vec2 size = readable->size;
  // The limit keeps a share of 1 within the image: in a picture 64 wide it would give column 64,
  // and the last is 63.
  const Vec2Int pixel = glm::clamp(texture ? rect.Min() + rect.Size() * share : size * share, Vec2(), size - 1.0f);
  return readable->At(pixel.x, pixel.y).ToColor().a;
}

std::array<Sprite::Slice, 9> Sprite::Slices(const Rect& area, const Rect& uv) const {
  const auto cuts = [this](const Rect& whole, Vec2 scale) {
    return std::array{whole.Min(), whole.Min() + border.LowerLeft() * scale, whole.Max() - border.UpperRight() * scale,
                      whole.Max()};
  };
  const auto cell = [](const std::array<Vec2, 4>& at, int x, int y) {
    return Rect::MinMax({at[x].x, at[y].y}, {at[x + 1].x, at[y + 1].y});
  };
  // The scale is 1 where the borders fit, separately for each axis. Two borders of 16 in a width
  // of 20 shrink by 0.625 to 10 each, and the middle is left empty.
  const auto positions = cuts(area, area.Size() / glm::max(border.Total(), area.Size()));
  const auto uvs = cuts(uv, uv.Size() / Size());
  std::array<Slice, 9> slices;
  for (int y = 0; y < 3; ++y) {
    // Rows run from the bottom up, so index 4 is the middle. Without borders it is the one cell
    // that isn't empty.
    for (int x = 0; x < 3; ++x) slices[y * 3 + x] = {cell(positions, x, y), cell(uvs, x, y)};
  }
  return slices;
}

}  // namespace Qel
