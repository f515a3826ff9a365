/*
 * Separates a tagged text into its bare characters and the spans of style that the tags describe.
 * Parse walks through the text and hands each possible tag to OpenTags, a stack on which every
 * entry holds the complete style at its depth. Each tag that is accepted, opening or closing,
 * starts a new span with the style now on top.
 */
#include "engine/text/RichText.h"

#include <algorithm>
#include <charconv>

#include "engine/text/Unicode.h"

namespace Qel {
namespace {

constexpr size_t LongestTag = 24;
constexpr uint32_t LargestSize = 1000;

constexpr std::pair<std::string_view, uint32_t> NamedColors[] = {
    {"black", 0x000000},  {"blue", 0x0000FF},   {"cyan", 0x00FFFF}, {"gray", 0x808080},    {"green", 0x008000},
    {"grey", 0x808080},   {"lime", 0x00FF00},   {"red", 0xFF0000},  {"magenta", 0xFF00FF}, {"orange", 0xFFA500},
    {"purple", 0x800080}, {"yellow", 0xFFFF00}, {"white", 0xFFFFFF}};

// The whole string must be a number: "40px" stops early and is refused, as is an empty string.
std::optional<uint32_t> ToNumber(std::string_view digits, int base) {
  uint32_t number = 0;
  const auto [end, error] = std::from_chars(digits.begin(), digits.end(), number, base);
  return error == std::errc() && end == digits.end() ? std::optional(number) : std::nullopt;
}

std::optional<Color> ToColor(std::string_view value) {
  for (const auto& [name, rgb] : NamedColors) {
    if (name == value) return Color::Hex(rgb);
  }
  if (!value.starts_with('#')) return {};
  // Short forms are widened step by step to eight digits: "f80" becomes "ff8800", then "ff8800ff",
  // which is the colour 0xFF8800 with an alpha of 1.
  std::string digits(value.substr(1));
  if (digits.size() == 3) digits = {digits[0], digits[0], digits[1], digits[1], digits[2], digits[2]};
  if (digits.size() == 6) digits += "ff";
  const std::optional<uint32_t> rgba = digits.size() == 8 ? ToNumber(digits, 16) : std::nullopt;
  return rgba ? std::optional(Color::Hex(*rgba >> 8, (*rgba & 0xFF) / 255.0f)) : std::nullopt;
}

// The tags that are open, each with the style within it.
class OpenTags {
 public:
  TextStyle Style() const { return open.empty() ? TextStyle() : open.back().style; }

  // Returns false for an unknown tag.
  bool Apply(std::string_view tag) {
    if (tag.starts_with('/')) return Close(tag.substr(1));
    const std::string_view name = tag.substr(0, tag.find('='));
    std::string value(tag.substr(std::min(name.size() + 1, tag.size())));
    std::erase(value, '"');

    // Starts from the enclosing style, so nested tags add up.
    TextStyle style = Style();
    if (tag == "b") {
      style.bold = true;
    } else if (tag == "i") {
      style.italic = true;
    } else if (const auto color = ToColor(value); color && name == "color") {
      style.color = color;
    } else if (const auto size = ToNumber(value, 10); size && *size <= LargestSize && name == "size") {
      style.size = static_cast<float>(*size);
    } else {
      return false;
    }
    open.push_back({std::string(name), style});
    return true;
  }

 private:
  struct Tag {
    std::string name;
    TextStyle style;
  };

  bool Close(std::string_view name) {
    // Only the innermost tag can be closed. In "<b><i></b>" the last tag is refused and stays
    // text.
    if (open.empty() || open.back().name != name) return false;
    open.pop_back();
    return true;
  }

  std::vector<Tag> open;
};

}  // namespace

RichText RichText::Parse(std::u32string_view tagged) {
  RichText text = Plain({});
  text.characters.reserve(tagged.size());
  OpenTags tags;
  while (!tagged.empty()) {
    // The '>' must be among the first 24 characters, counted from the '<', so a stray '<' never
    // causes a search through the whole text.
    const size_t end = tagged[0] == U'<' ? tagged.substr(0, LongestTag).find(U'>') : tagged.npos;
    if (end != tagged.npos && tags.Apply(Unicode::Encode(tagged.substr(1, end - 1)))) {
      text.spans.push_back({text.characters.size(), tags.Style()});
      tagged.remove_prefix(end + 1);
    } else {
      // Only one character is taken, so a tag right behind a refused '<' is still found, as in
      // "<<b>".
      text.characters += tagged[0];
      tagged.remove_prefix(1);
    }
  }
  return text;
}

std::string RichText::Escape(std::string_view text) {
  std::string escaped;
  for (const char letter : text) {
    escaped += letter;
    if (letter == '<') escaped += "\u200B";  // has no width, and begins no tag
  }
  return escaped;
}

// The ellipsis is added even if nothing was cut, so callers have to compare lengths first. "Hello
// world" with a count of 6 gives "Hello…", without the space.
RichText RichText::ShortenedTo(size_t count) const {
  RichText beginning{characters.substr(0, count), spans};
  while (!beginning.characters.empty() && Unicode::IsSpace(beginning.characters.back()))
    beginning.characters.pop_back();
  // A span that starts exactly at the cut is kept and styles the ellipsis. The first span starts
  // at 0, so it always remains.
  std::erase_if(beginning.spans, [&](const Span& span) { return span.start > beginning.characters.size(); });
  beginning.characters += U'…';
  return beginning;
}

}  // namespace Qel
