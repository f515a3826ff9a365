#pragma once

#include "engine/text/ShapedText.h"
#include "engine/ui/canvas/Graphic.h"

namespace Qel {

// Shows a text in its rectangle; RichText lists the supported tags. Text that doesn't fit overflows, unless it is
// allowed to shrink or to end in "…".
class Text : public Graphic, public ILayoutContent {
 public:
  void Fields(FieldVisitor& f) override;

  const std::string& GetText() const { return text; }
  void SetText(const std::string& newText);
  // Without its tags.
  std::string PlainText() const;
  // Off for what players have written.
  void SetRichText(bool on);
  float FontSize() const { return size; }
  void SetFontSize(float newSize) { Reshape(size, newSize); }
  void SetAlignment(Alignment alignment) { Restyle(align, alignment); }
  void SetWrap(bool on) { Reshape(wrap, on); }
  const std::optional<Outline>& GetOutline() const { return outline; }
  void SetOutline(const std::optional<Outline>& newOutline) { Restyle(outline, newOutline); }

  // Without wrapping.
  float PreferredWidth() const;
  // At its present width.
  float PreferredHeight() const;
  // Of another text with these settings.
  Vec2 PreferredSizeOf(std::string_view other, float width = TextSetting::NoWrapping) const;
  LayoutSizes Measure(int axis) override { return {0, axis == 0 ? PreferredWidth() : PreferredHeight()}; }

  // For editing, of a text without `ellipsis`, in its own space: a rectangle without width before each character, and
  // one after the last.
  std::vector<Rect> CaretPlaces() const;

 private:
  // The text as it stands in the rectangle.
  struct Arrangement {
    TextSetting setting;
    TextBlock block;
    RecycledVector<Vec2> lineStarts;  // on the baseline
  };
  // One drawing pass over all glyphs: the shadow, the outline, or the letters.
  struct GlyphPass {
    Vec2 offset;
    float growth = 0;
    std::optional<Color> color;  // without one, that of the text and its tags
  };

  Texture* BuildMesh(UiMesh& mesh, float pixelsPerUnit) override;
  void OnFieldAnimated() override;
  bool SnapsToPixels() const override { return true; }
  void Paint(UiMesh& mesh, const Arrangement& arrangement, const GlyphPass& glyphPass, float pixelsPerUnit) const;

  RichText Parse(std::string_view source) const;
  ShapedText ShapeOf(std::string_view source) const { return {Parse(source), font, bold}; }
  const ShapedText& Shaped() const;
  const ShapedText& Shown() const { return shortened ? *shortened : Shaped(); }
  void ShortenToFit(const TextSetting& setting, Vec2 room) const;
  TextSetting SettingFor(float width) const { return {size, width, lineSpacing, letterSpacing}; }
  float WrapWidth() const { return wrap ? Rectangle().Size().x : TextSetting::NoWrapping; }
  Arrangement Arrange() const;

  std::string text;
  float size = 32;
  std::optional<float> minSize;  // with one, it shrinks as far as that to fit
  bool ellipsis = false;         // if it still doesn't, it ends in "…"
  Alignment align = Alignment::Center;
  bool bold = false;
  bool italic = false;
  bool wrap = true;
  bool richText = true;
  float lineSpacing = 1;
  float letterSpacing = 0;
  AssetRef<Font> font;  // empty: the system's
  std::optional<Outline> outline;
  std::optional<DropShadow> shadow;

  mutable std::optional<ShapedText> shaped;
  mutable std::optional<ShapedText> shortened;  // shown in its place
  mutable bool wasMalformed = false;
};

}  // namespace Qel
