/*
 * Lays out a text and paints its glyphs as quads from the atlas. The text is parsed and shaped
 * once, and kept in `shaped` until it changes; Arrange breaks that into lines for the current
 * rectangle, shrinking or shortening it if asked to. BuildMesh paints one arrangement up to three
 * times: shadow, outline, letters. An arrangement belongs to the `shortened` of the same Arrange
 * call, so use it before the next one.
 */
#include "engine/ui/graphics/Text.h"

#include "engine/base/Log.h"
#include "engine/base/Utf8.h"
#include "engine/text/Unicode.h"
#include "engine/ui/canvas/Atlas.h"

namespace Qel {
namespace {

const Registered<Text> registered;

constexpr float ItalicLean = 0.2f;
constexpr float LargestPixelSize = 256;  // larger glyphs are stretched
constexpr float GrowthStepsPerPixel = 4;

const Atlas::Entry& GlyphPicture(Font& font, uint32_t glyph, int pixelSize, float growth) {
  // Growth is rounded down to quarters of a pixel to limit the number of pictures: 1.6 becomes 6
  // steps, which is 1.5.
  const int steps = static_cast<int>(std::clamp(growth, 0.0f, LargestPixelSize) * GrowthStepsPerPixel);
  const auto make = [&] {
    const GlyphBitmap bitmap = font.Rasterize(glyph, pixelSize, steps / GrowthStepsPerPixel);
    if (bitmap.coverage.empty()) return Atlas::Picture();
    Atlas::Picture picture{Image::Filled(bitmap.size, {}), bitmap.corner};
    const uint8_t* coverage = bitmap.coverage.data();
    // The coverage starts with the top row, while row 0 of the image is the bottom one.
    for (int y = bitmap.size.y - 1; y >= 0; --y) {
      for (int x = 0; x < bitmap.size.x; ++x) picture.image.At(x, y).a = *coverage++;
    }
    return picture;
  };
  return Atlas::I()->Find({font, static_cast<int>(glyph), pixelSize, steps}, std::ref(make));
}

}  // namespace

void Text::Fields(FieldVisitor& f) {
  Graphic::Fields(f);
  f("text", text);
  f("size", size);
  f("minSize", minSize);
  f("ellipsis", ellipsis);
  f("align", align);
  f("bold", bold);
  f("italic", italic);
  f("wrap", wrap);
  f("richText", richText);
  f("lineSpacing", lineSpacing);
  f("letterSpacing", letterSpacing);
  f("font", font);
  f("outline", outline);
  f("shadow", shadow);
}

void Text::SetText(const std::string& newText) {
  // Anything that changes the characters or their styles has to drop `shaped`, or the old glyphs
  // would stay.
  if (Reshape(text, newText)) shaped.reset();
}

void Text::SetRichText(bool on) {
  if (Reshape(richText, on)) shaped.reset();
}

void Text::OnFieldAnimated() {
  // It isn't told which field was animated, so it assumes that shaping depends on it.
  shaped.reset();
  Graphic::OnFieldAnimated();
}

std::string Text::PlainText() const { return Unicode::Encode(Shaped().Characters()); }

RichText Text::Parse(std::string_view source) const {
  // Warns once per object, as the exchange runs only for a malformed text. The text is decoded
  // nevertheless.
  if (!Utf8::IsValid(source) && !std::exchange(wasMalformed, true)) {
    Log::Warning("{} was given a text that is no UTF-8", Describe());
  }
  const std::u32string characters = Unicode::Decode(source);
  return richText ? RichText::Parse(characters) : RichText::Plain(characters);
}

const ShapedText& Text::Shaped() const {
  if (!shaped) shaped = ShapeOf(text);
  return *shaped;
}

float Text::PreferredWidth() const { return Shaped().Break(SettingFor(TextSetting::NoWrapping)).size.x; }

float Text::PreferredHeight() const { return Shaped().Break(SettingFor(WrapWidth())).size.y; }

Vec2 Text::PreferredSizeOf(std::string_view other, float width) const {
  // Shapes the other text afresh and leaves the kept one alone.
  return ShapeOf(other).Break(SettingFor(width)).size;
}

// Keeps as many characters as fit.
void Text::ShortenToFit(const TextSetting& setting, Vec2 room) const {
  const RichText whole = Parse(text);
  // This result stands if not even one character fits.
  shortened.emplace(whole.ShortenedTo(0), font, bold);
  size_t fitting = 0;
  // Halves the range between a count taken to fit and one that doesn't; the caller has checked
  // that the whole text is too much. If 6 of 10 characters fit, it tries 5, 7 and 6. An empty text
  // skips the loop.
  for (size_t tooMany = whole.characters.size(); tooMany - fitting > 1;) {
    const size_t count = (fitting + tooMany) / 2;
    ShapedText attempt(whole.ShortenedTo(count), font, bold);
    if (!attempt.Fits(setting, room)) {
      tooMany = count;
    } else {
      fitting = count;
      shortened = std::move(attempt);
    }
  }
}

Text::Arrangement Text::Arrange() const {
  const Rect rect = Rectangle().LocalRect();
  Arrangement arrangement{SettingFor(WrapWidth())};
  auto& [setting, block, lineStarts] = arrangement;
  // Shrinking comes first, so that the ellipsis is needed only for what is still too large. The
  // lower limit never exceeds the normal size.
  if (minSize) setting.size = Shaped().BestFit(setting, rect.Size(), std::min(*minSize, size));
  shortened.reset();
  block = Shaped().Break(setting);
  // A wrapped text may always keep the height of its first line, even in a lower rectangle.
  // Without wrapping the height is its own, so only the width can make it too large.
  const Vec2 room(rect.width, wrap ? std::max(rect.height, block.lines[0].height) : block.size.y);
  if (ellipsis && !Shaped().Fits(setting, room)) {
    ShortenToFit(setting, room);
    block = shortened->Break(setting);
  }

  const Vec2 share = FractionOf(align);
  // Measured upwards: a block of 40 in the middle of a height of 100 has its top at 70, and the
  // baselines are counted down from there.
  const float top = rect.y + block.size.y + (rect.height - block.size.y) * share.y;
  for (const TextBlock::Line& line : block.lines) {
    lineStarts.emplace_back(rect.x + (rect.width - line.width) * share.x, top - line.baseline);
  }
  return arrangement;
}

std::vector<Rect> Text::CaretPlaces() const {
  const auto [setting, block, lineStarts] = Arrange();
  std::vector<Rect> places;
  Rect caret;
  for (size_t i = 0; i < block.lines.size(); ++i) {
    const TextBlock::Line& line = block.lines[i];
    caret = {lineStarts[i].x, lineStarts[i].y + line.baseline - line.top - line.height, 0, line.height};
    for (size_t glyph = line.firstGlyph; glyph < line.endGlyph; ++glyph) {
      // Entry n is the caret before character n. Characters without a glyph of their own, as in a
      // ligature, get the place of the next glyph: after 2, a glyph for character 4 fills both 3
      // and 4.
      places.resize(Shaped().Glyphs()[glyph].character + 1, caret);
      caret.x += Shaped().AdvanceOf(Shaped().Glyphs()[glyph], setting);
    }
  }
  // Fills up to the place behind the last character, so an empty text has one as well.
  places.resize(Shaped().Characters().size() + 1, caret);
  return places;
}

Texture* Text::BuildMesh(UiMesh& mesh, float pixelsPerUnit) {
  const Arrangement arrangement = Arrange();
  const float growth = outline ? outline->width : 0;
  // The shadow grows by the outline's width too, as it is cast by the outlined letters.
  if (shadow) Paint(mesh, arrangement, {shadow->offset, growth, shadow->color}, pixelsPerUnit);
  if (outline) Paint(mesh, arrangement, {{}, growth, outline->color}, pixelsPerUnit);
  Paint(mesh, arrangement, {}, pixelsPerUnit);
  return nullptr;
}

void Text::Paint(UiMesh& mesh, const Arrangement& arrangement, const GlyphPass& glyphPass, float pixelsPerUnit) const {
  const auto& [setting, block, lineStarts] = arrangement;
  const ShapedText& shown = Shown();
  const auto paintGlyph = [&](const ShapedText::Glyph& glyph, Font& glyphFont, Vec2 pen) {
    const TextStyle& style = shown.StyleOf(glyph);
    const float glyphSize = shown.SizeOf(glyph, setting);
    const float pixelSize = std::clamp(std::round(glyphSize * pixelsPerUnit), 1.0f, LargestPixelSize);
    // The size of a raster pixel in units. Above the limit it is stretched: a glyph of 400 at one
    // pixel per unit is rasterized at 256, and its pixels are 1.5625 wide.
    const float pixel = pixelSize < LargestPixelSize ? 1 / pixelsPerUnit : glyphSize / pixelSize;
    const Atlas::Entry& picture =
        GlyphPicture(glyphFont, glyph.index, static_cast<int>(pixelSize), glyphPass.growth / pixel);

    // The offset is rounded on its own, so that it moves every glyph by the same whole pixels.
    // With pens at 0.3 and 0.6 and an offset of 1.3, rounding the sums would move one by 2 and the
    // other by 1.
    const Vec2 origin =
        (glm::round((pen + glyph.offset * glyphSize) / pixel) + glm::round(glyphPass.offset / pixel)) * pixel;
    // The own colour enters without its alpha, which the next line applies to whichever colour was
    // chosen; otherwise it would count twice.
    Color paint = glyphPass.color.value_or(style.color.value_or(GetColor().WithAlpha(1)));
    paint.a *= GetColor().a;
    mesh.AddQuad(Rect::MinMax(origin + picture.pixels.Min() * pixel, origin + picture.pixels.Max() * pixel), paint,
                 picture.uv);
    if (!italic && !style.italic) return;
    // The last four vertices are those of the quad just added. They lean about a third of the size
    // above the baseline: at size 30, a point 20 up moves right by 2 and one on the baseline left
    // by 2.
    for (UiVertex& vertex : std::span(mesh.vertices).last(4)) {
      vertex.position.x += (vertex.position.y - origin.y - glyphSize / 3) * ItalicLean;
    }
  };

  for (size_t line = 0; line < block.lines.size(); ++line) {
    Vec2 pen = lineStarts[line];
    for (size_t i = block.lines[line].firstGlyph; i < block.lines[line].endGlyph; ++i) {
      const ShapedText::Glyph& glyph = shown.Glyphs()[i];
      // A glyph without a font is not painted, but still takes its room in the line.
      if (Font* glyphFont = shown.FontOf(glyph)) paintGlyph(glyph, *glyphFont, pen);
      pen.x += shown.AdvanceOf(glyph, setting);
    }
  }
}

}  // namespace Qel
