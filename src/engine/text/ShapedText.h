#pragma once

#include <limits>
#include <vector>

#include "engine/text/Font.h"
#include "engine/text/RichText.h"

namespace Qel {

// The settings with which a text is laid out.
struct TextSetting {
  static constexpr float NoWrapping = std::numeric_limits<float>::infinity();

  float size = 32;
  float width = NoWrapping;
  float lineSpacing = 1;
  float letterSpacing = 0;  // in units of the size
};

// The lines of a ShapedText under one setting.
struct TextBlock {
  struct Line {
    size_t firstGlyph = 0;
    size_t endGlyph = 0;
    float width = 0;  // without the spaces at its end
    float top = 0;    // downwards from the block's top, like the next
    float baseline = 0;
    float height = 0;
  };

  RecycledVector<Line> lines;  // at least one
  Vec2 size;
};

// A text whose glyphs have been chosen (shaped). Shaping is the slow part, and its result is valid for every size and
// width.
class ShapedText {
 public:
  struct Glyph : FontGlyph {
    uint32_t span = 0;
    bool mayStartLine = false;
  };

  ShapedText() = default;
  // Without a `font` it takes the system's.
  ShapedText(RichText text, const AssetRef<Font>& font, bool bold);

  TextBlock Break(const TextSetting& setting) const;
  bool Fits(const TextSetting& setting, Vec2 room) const;
  // The largest whole size from `smallest` to the setting's at which the text is no larger than `room`.
  float BestFit(TextSetting setting, Vec2 room, float smallest) const;

  const RecycledVector<Glyph>& Glyphs() const { return glyphs; }
  const std::u32string& Characters() const { return text.characters; }
  const TextStyle& StyleOf(const Glyph& glyph) const { return text.spans[glyph.span].style; }
  // Null for a glyph that draws nothing.
  Font* FontOf(const Glyph& glyph) const;
  float SizeOf(const Glyph& glyph, const TextSetting& setting) const {
    return StyleOf(glyph).size.value_or(setting.size);
  }
  float AdvanceOf(const Glyph& glyph, const TextSetting& setting) const;

 private:
  void ShapeSpan(uint32_t span, size_t start, size_t end);
  bool IsLineFeed(const Glyph& glyph) const { return text.characters[glyph.character] == U'\n'; }
  bool IsBlank(const Glyph& glyph) const;
  size_t EndOfLine(size_t first, const TextSetting& setting) const;
  TextBlock::Line Measure(size_t first, size_t end, float top, const TextSetting& setting) const;

  RichText text = RichText::Plain({});
  RecycledVector<AssetRef<Font>> fonts;  // of each span
  RecycledVector<Glyph> glyphs;
};

}  // namespace Qel
