/*
 * Shapes a styled text once and then breaks it into lines for whatever setting is asked. The
 * constructor shapes each span with its font and marks the glyphs that may start a line. Break
 * alternates between EndOfLine, which finds where a line stops, and Measure, which gives its
 * width, height and baseline. Fits and BestFit repeat only the breaking, never the shaping.
 */
#include "engine/text/ShapedText.h"

#include <algorithm>

#include "engine/text/Unicode.h"

namespace Qel {
namespace {

// The same for every font, and chosen so that a Japanese glyph's square is centred in its line.
constexpr float LineHeight = 1.25f;
constexpr float Ascent = 1.005f;
// A text that was given its preferred width must not wrap for a rounding error.
constexpr float WidthSlack = 0.01f;

}  // namespace

ShapedText::ShapedText(RichText richText, const AssetRef<Font>& font, bool bold) : text(std::move(richText)) {
  // Control characters would be drawn as boxes.
  std::u32string& characters = text.characters;
  // Replaced one for one and not removed, because spans and glyphs refer to characters by index.
  std::ranges::replace_if(characters, [](char32_t each) { return each < U' ' && each != U'\n'; }, U'\u200B');

  for (uint32_t span = 0; span < text.spans.size(); ++span) {
    fonts.push_back(font ? font : SystemFonts::I()->Get(bold || text.spans[span].style.bold));
    ShapeSpan(span, text.spans[span].start,
              span + 1 < text.spans.size() ? text.spans[span + 1].start : characters.size());
  }
  for (size_t i = 1; i < glyphs.size(); ++i) {
    // Several glyphs can come from one character; only the first of them may start a line. The
    // comparison also ensures that `at` is at least 1.
    const uint32_t at = glyphs[i].character;
    glyphs[i].mayStartLine =
        at > glyphs[i - 1].character && Unicode::MayBreakBetween(characters[at - 1], characters[at]);
  }
}

// Shapes the stretches between line feeds and gives each line feed a glyph without advance, so
// that EndOfLine can find it. "ab\ncd" yields glyphs for the characters 0 to 4. A span without a
// font yields none.
void ShapedText::ShapeSpan(uint32_t span, size_t start, size_t end) {
  const std::u32string_view characters = std::u32string_view(text.characters).substr(0, end);
  while (start < end && fonts[span]) {
    const size_t lineFeed = std::min(characters.find(U'\n', start), end);
    for (FontGlyph glyph : fonts[span]->Shape(characters.substr(start, lineFeed - start))) {
      // Shape counts from the start of the stretch it was given.
      glyph.character += start;
      glyphs.push_back({glyph, span});
    }
    if (lineFeed < end) glyphs.push_back({{.character = static_cast<uint32_t>(lineFeed)}, span});
    start = lineFeed + 1;
  }
}

bool ShapedText::IsBlank(const Glyph& glyph) const {
  return IsLineFeed(glyph) || Unicode::IsSpace(text.characters[glyph.character]);
}

Font* ShapedText::FontOf(const Glyph& glyph) const { return IsBlank(glyph) ? nullptr : fonts[glyph.span].Get(); }

// A glyph without advance, such as a combining mark, gets no letter spacing either. An advance of
// 0.5 with a spacing of 0.1 is 12 at size 20.
float ShapedText::AdvanceOf(const Glyph& glyph, const TextSetting& setting) const {
  return glyph.advance == 0 ? 0 : (glyph.advance + setting.letterSpacing) * SizeOf(glyph, setting);
}

// Returns the index after the line's last glyph; a line feed belongs to the line it ends. Spaces
// may hang over the edge, and the first glyph is taken however wide it is, or Break would never
// get on.
size_t ShapedText::EndOfLine(size_t first, const TextSetting& setting) const {
  float pen = 0;
  size_t lastChance = first;
  for (size_t i = first; i < glyphs.size(); ++i) {
    if (IsLineFeed(glyphs[i])) return i + 1;
    if (glyphs[i].mayStartLine) lastChance = i;
    pen += AdvanceOf(glyphs[i], setting);
    // A word that is longer than a line is cut where the line ends.
    if (pen > setting.width + WidthSlack && i > first && !IsBlank(glyphs[i]))
      return lastChance > first ? lastChance : i;
  }
  return glyphs.size();
}

TextBlock::Line ShapedText::Measure(size_t first, size_t end, float top, const TextSetting& setting) const {
  TextBlock::Line line{first, end, 0, top};
  float pen = 0;
  // An empty line has no glyph to take its height from.
  float largest = first == end ? setting.size : 0;
  for (size_t i = first; i < end; ++i) {
    pen += AdvanceOf(glyphs[i], setting);
    if (!IsBlank(glyphs[i])) line.width = pen;
    largest = std::max(largest, SizeOf(glyphs[i], setting));
  }
  line.baseline = top + largest * Ascent;
  line.height = largest * LineHeight;
  return line;
}

TextBlock ShapedText::Break(const TextSetting& setting) const {
  TextBlock block;
  float top = 0;
  for (size_t first = 0;;) {
    const size_t end = EndOfLine(first, setting);
    const TextBlock::Line& line = block.lines.emplace_back(Measure(first, end, top, setting));
    block.size = {std::max(block.size.x, line.width), top + line.height};
    // A line feed at the very end opens one more, empty line: "a\n" gives the glyph ranges 0 to 2
    // and 2 to 2. An empty text gives one empty line.
    if (end == glyphs.size() && (end == first || !IsLineFeed(glyphs.back()))) return block;
    top += line.height * setting.lineSpacing;
    first = end;
  }
}

bool ShapedText::Fits(const TextSetting& setting, Vec2 room) const {
  return glm::all(glm::lessThanEqual(Break(setting).size, room + WidthSlack));
}

// From 32.5 it tries 32.5, 32, 31 and so on. `smallest` is returned untried, so the text may still
// be too large then. Spans with a size of their own don't shrink.
float ShapedText::BestFit(TextSetting setting, Vec2 room, float smallest) const {
  for (; setting.size > smallest; setting.size = std::ceil(setting.size) - 1) {
    if (Fits(setting, room)) return setting.size;
  }
  return smallest;
}

}  // namespace Qel
