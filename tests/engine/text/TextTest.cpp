/*
 * Checks the way of a text from bytes to characters, through tags to glyphs, and on to lines. The
 * expected sizes rest on a simple measure: a Japanese glyph is as wide as its font size, so widths
 * can be reckoned by counting characters. A null font is passed for shaping throughout.
 */
#include "engine/text/ShapedText.h"
#include "engine/text/Unicode.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

class TextTest : public EngineTest {
 protected:
  static ShapedText Shape(std::string_view text) { return {RichText::Parse(Unicode::Decode(text)), nullptr, false}; }

  // With '|' where a line starts. At size 10, a Japanese glyph is 10 wide.
  static std::string Lines(std::string_view text, float width) {
    const ShapedText shaped = Shape(text);
    std::u32string marked = shaped.Characters();
    const TextBlock block = shaped.Break({10, width});
    // Goes from the last line to the first, so that an inserted mark does not shift the positions
    // still to come.
    for (size_t line = block.lines.size() - 1; line > 0; --line) {
      const size_t glyph = block.lines[line].firstGlyph;
      // After a final line break the last line has no glyph, and its mark goes to the end.
      marked.insert(glyph < shaped.Glyphs().size() ? shaped.Glyphs()[glyph].character : marked.size(), U"|");
    }
    return Unicode::Encode(marked);
  }
};

TEST_F(TextTest, CharactersSurviveTheWayThereAndBack) {
  EXPECT_EQ(Unicode::Decode("aé街😀"), U"aé街😀");
  EXPECT_EQ(Unicode::Encode(U"aé街😀"), "aé街😀");
  // The emoji takes two units: 1 + 1 + 1 + 2 = 5.
  EXPECT_EQ(Unicode::Utf16Length(U"aé街😀"), 5u);
  // A stray continuation byte and a sequence cut short give one replacement character each.
  EXPECT_EQ(Unicode::Decode("\x80z\xE8\xA1"), U"\uFFFDz\uFFFD");
}

TEST_F(TextTest, LinesBreakByJapaneseRules) {
  EXPECT_EQ(Lines("あいうえおか", 30), "あいう|えおか");
  // Three glyphs fit, but "。" may not begin a line and takes "う" along with it.
  EXPECT_EQ(Lines("あいう。えお", 30), "あい|う。え|お");
  EXPECT_EQ(Lines("あい「う」え", 30), "あい|「う」|え");
  // Neither "ャ" nor "ッ" may begin a line, so the break moves back to before "チ".
  EXPECT_EQ(Lines("あいチャット", 40), "あい|チャット");
  EXPECT_EQ(Lines("one two three", 45), "one two |three");
  EXPECT_EQ(Lines("ーーーー", 20), "ーー|ーー");
  // Even without any room a line takes one glyph, otherwise breaking would never end.
  EXPECT_EQ(Lines("あい", -5), "あ|い");
  EXPECT_EQ(Lines("あ\n\nい\n", 100), "あ\n|\n|い\n|");
}

TEST_F(TextTest, TagsNestAndWhatIsNoTagStaysText) {
  const ShapedText text = Shape("あ<color=red>い<b><color=#00ff0080>う</color></b>え</color>お");
  ASSERT_EQ(text.Characters(), U"あいうえお");
  const auto style = [&text](size_t index) { return text.StyleOf(text.Glyphs()[index]); };
  EXPECT_EQ(style(1).color, Color::Hex(0xFF0000));
  EXPECT_EQ(style(2).color, Color::Hex(0x00FF00, 128 / 255.0f));
  EXPECT_NE(text.FontOf(text.Glyphs()[2]), text.FontOf(text.Glyphs()[3]));
  EXPECT_EQ(style(3).color, style(1).color);
  EXPECT_FALSE(style(4).color);

  EXPECT_EQ(Shape("1<2 <color=mud></b>(>_<)").Characters(), U"1<2 <color=mud></b>(>_<)");
  // The width is 10 + 40, and the larger glyph also sets the height of the line.
  EXPECT_EQ(Shape("あ<size=40>い</size>").Break({10}).size, Vec2(50, 50));
}

TEST_F(TextTest, WhatAPlayerHasWrittenIsNoTag) {
  const ShapedText plain(RichText::Plain(U"「<size=9>」を"), nullptr, false);
  EXPECT_EQ(Shape("「" + RichText::Escape("<size=9>") + "」を").Break({10}).size, plain.Break({10}).size);
  EXPECT_EQ(RichText::Escape("Tester"), "Tester");
}

TEST_F(TextTest, AShortenedTextKeepsTheTagsOfItsBeginning) {
  // The limit of three includes the ellipsis, so two characters remain.
  const RichText text = RichText::Parse(U"<b>あい</b> う<i>え</i>").ShortenedTo(3);
  EXPECT_EQ(text.characters, U"あい…");
  EXPECT_EQ(text.spans.size(), 3u);
}

TEST_F(TextTest, BestFitTakesTheLargestSizeThatFits) {
  const ShapedText text = Shape("あいうえお");
  // Five glyphs of size 20 are 100 wide, at 21 they would be 105.
  EXPECT_EQ(text.BestFit({40}, {102, 100}, 10), 20);
  // With wrapping at 102, three glyphs of size 34 just fill a line and two lines suffice. At 35
  // only two fit, and a third line is too high.
  EXPECT_EQ(text.BestFit({40, 102}, {102, 100}, 10), 34);
  EXPECT_EQ(text.BestFit({40}, {5, 5}, 10), 10);
}

TEST_F(TextTest, MissingGlyphsAreBoxesAndOneLineInTheLog) {
  const ShapedText text = Shape("😀🦊");
  EXPECT_FALSE(text.FontOf(text.Glyphs()[1])->Rasterize(text.Glyphs()[1].index, 20, 0).coverage.empty());
  EXPECT_THAT(LogText(), testing::HasSubstr("U+1F600"));
  EXPECT_THAT(LogText(), testing::Not(testing::HasSubstr("U+1F98A")));
}

}  // namespace
}  // namespace Qel
