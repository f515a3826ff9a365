#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "engine/assets/AssetReader.h"
#include "engine/base/Math.h"
#include "engine/base/Recycled.h"
#include "engine/object/Asset.h"
#include "engine/object/Service.h"

namespace Qel {

// A glyph as the font sets it among its neighbours. Lengths are in units of the text's size.
struct FontGlyph {
  uint32_t index = 0;      // in the font; 0 is its sign for a missing one
  uint32_t character = 0;  // the first that it stands for
  float advance = 0;
  Vec2 offset;
};

// How much of each pixel a glyph covers, the top row first.
struct GlyphBitmap {
  Vec2Int size;
  Vec2Int corner;  // the lower left one, from the pen
  Bytes coverage;
};

// A typeface in one weight: a .ttf or .otf asset, or one of SystemFonts.
class Font : public Asset {
 public:
  // Throws AssetError.
  explicit Font(AssetData data);
  ~Font() override;

  bool HasGlyphFor(char32_t character) const;
  RecycledVector<FontGlyph> Shape(std::u32string_view characters);
  // With its contour moved outwards by `growth` pixels: that is how outlines are made.
  GlyphBitmap Rasterize(uint32_t glyph, int pixelSize, float growth);

 private:
  struct Faces;

  const AssetData data;
  const std::unique_ptr<Faces> faces;
  bool missedAGlyph = false;
};

// Noto Sans CJK, as the system has it. One that doesn't open is logged once and stays empty: its texts are blank.
class SystemFonts : public Service<SystemFonts> {
 public:
  const AssetRef<Font>& Get(bool bold);

 private:
  std::optional<AssetRef<Font>> weights[2];
};

}  // namespace Qel
