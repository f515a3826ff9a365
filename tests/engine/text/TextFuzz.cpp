/*
 * Sends arbitrary bytes through decoding, tag parsing, shaping and line breaking, and aborts when
 * the lines leave out or repeat a glyph.
 */
#include "engine/text/ShapedText.h"
#include "engine/text/Unicode.h"

// Whatever players write, every glyph ends up in exactly one line.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  static const auto* const font = new AssetRef<Font>(SystemFonts::I()->Get(false));
  const ShapedText text(RichText::Parse(Unicode::Decode(AsText({data, size}))), *font, false);
  size_t next = 0;
  for (const TextBlock::Line& line : text.Break({.width = static_cast<float>(size % 200)}).lines) {
    // Compares the end of the line before with this start, and stores the new end.
    if (std::exchange(next, line.endGlyph) != line.firstGlyph) std::abort();
  }
  if (next != text.Glyphs().size()) std::abort();
  return 0;
}
