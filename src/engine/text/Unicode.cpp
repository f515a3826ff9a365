/*
 * Converts between UTF-8 and single characters, and tells where a line may break. Decode and
 * Encode build on the same layout: a leading byte whose upper ones tell the length, then followers
 * of six bits each.
 */
#include "engine/text/Unicode.h"

#include <algorithm>
#include <bit>

#include "engine/base/Utf8.h"

namespace Qel::Unicode {
namespace {

constexpr int BitsPerFollower = 6;
constexpr char32_t FollowerMask = 0x3F;
constexpr char32_t FollowerMark = 0x80;
constexpr char32_t FirstOfTwoUnits = 0x10000;
constexpr char32_t FirstEastAsian = 0x2E80;

constexpr std::u32string_view NeverStartALine =
    U",.:;!?)]}%、。，．・：；？！゛゜ヽヾゝゞ々ー〜～…‥’”）〕］｝〉》」』】％"
    U"ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶ｡｣､･ｰﾞﾟ";
constexpr std::u32string_view NeverEndALine = U"([{‘“（〔［｛〈《「『【｢￥＄＃";

bool IsAmong(char32_t character, std::u32string_view set) { return set.find(character) != set.npos; }

}  // namespace

// Relies on the repaired text never starting with a follower, as that would have no character to
// extend. For E3 81 82, the first byte leaves 3, the next makes it 0xC1, and the last 0x3042.
std::u32string Decode(std::string_view text) {
  std::u32string characters;
  characters.reserve(text.size());
  for (const uint8_t byte : Utf8::Repaired(text)) {
    const int leadingOnes = std::countl_one(byte);
    if (leadingOnes == 1) {
      characters.back() = characters.back() << BitsPerFollower | (byte & FollowerMask);
    } else {
      characters.push_back(byte & (0x7F >> leadingOnes));
    }
  }
  return characters;
}

std::string Encode(std::u32string_view characters) {
  constexpr uint8_t FirstMarks[] = {0x00, 0xC0, 0xE0, 0xF0};
  std::string text;
  for (const char32_t character : characters) {
    // Each threshold that is reached adds a follower: U+3042 passes two, so it takes three bytes.
    int followers = (character >= 0x80) + (character >= 0x800) + (character >= FirstOfTwoUnits);
    text += static_cast<char>(FirstMarks[followers] | character >> (BitsPerFollower * followers));
    while (followers-- > 0) {
      text += static_cast<char>(FollowerMark | (character >> (BitsPerFollower * followers) & FollowerMask));
    }
  }
  return text;
}

size_t Utf16Length(std::u32string_view characters) {
  return characters.size() + std::ranges::count_if(characters, [](char32_t each) { return each >= FirstOfTwoUnits; });
}

bool IsSpace(char32_t character) { return character == U' ' || character == U'\u3000'; }

bool MayBreakBetween(char32_t before, char32_t after) {
  // The prohibitions come first and outweigh every permission below. Refusing a break before a
  // space keeps spaces at the end of their line.
  if (IsSpace(after) || IsAmong(after, NeverStartALine) || IsAmong(before, NeverEndALine)) return false;
  return IsSpace(before) || before == U'-' || before >= FirstEastAsian || after >= FirstEastAsian;
}

}  // namespace Qel::Unicode
