/*
 * Turns HTML into a flat list of blocks in one forward pass, without building a tree. Read
 * separates text from tags; words gather in `text`, and Enter decides by the tag's name when End
 * closes the block in `next` and appends it to `blocks`. End resets `next`, so a new kind or
 * address has to be set after it. A missing closing mark counts as the end of the input, so a
 * broken page still comes to an end.
 */
#include "ui/framework/web/HtmlBlocks.h"

#include <algorithm>
#include <charconv>

#include "engine/text/Unicode.h"

namespace Qel {
namespace {

constexpr std::string_view Spaces = " \t\r\n";

bool IsSpace(char letter) { return Spaces.find(letter) != Spaces.npos; }

// Changes ASCII letters only and keeps the length, so a position found in the lowered copy is also
// valid in the original. Attribute and Read rely on that.
std::string Lower(std::string_view text) {
  std::string lower(text);
  for (char& letter : lower) {
    if (letter >= 'A' && letter <= 'Z') letter += 'a' - 'A';
  }
  return lower;
}

// Takes an entity without its "&" and ";", and returns UTF-8, or nothing if it isn't known. "#65"
// and "#x41" both give "A".
std::string CharacterOf(std::string_view entity) {
  constexpr std::pair<std::string_view, std::string_view> Named[] = {
      {"amp", "&"}, {"lt", "<"}, {"gt", ">"}, {"quot", "\""}, {"apos", "'"}, {"nbsp", "\u00A0"}, {"copy", "©"}};
  const auto named = std::ranges::find(Named, entity, &std::pair<std::string_view, std::string_view>::first);
  if (named != std::end(Named)) return std::string(named->second);
  if (!entity.starts_with('#')) return {};
  const bool isHex = entity.size() > 1 && (entity[1] | 0x20) == 'x';
  const std::string_view digits = entity.substr(isHex ? 2 : 1);
  uint32_t code = 0;
  const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), code, isHex ? 16 : 10);
  // Zero, surrogates and values beyond Unicode are no characters. from_chars stops at the first
  // wrong digit without an error, so "#12a" is refused by comparing `end`.
  const bool isCharacter = code > 0 && code < 0x110000 && (code < 0xD800 || code > 0xDFFF);
  if (error != std::errc() || end != digits.data() + digits.size() || !isCharacter) return {};
  return Unicode::Encode(std::u32string(1, char32_t(code)));
}

// What is no known entity stays as it stands.
std::string Unescaped(std::string_view text) {
  constexpr size_t LongestEntity = 10;
  std::string plain;
  for (size_t at = 0; at < text.size(); ++at) {
    if (text[at] == '&') {
      // The search covers ten characters from the "&" on, so a lone ampersand doesn't pair with a
      // distant semicolon.
      const size_t end = text.substr(0, at + LongestEntity).find(';', at);
      const std::string character = end == text.npos ? "" : CharacterOf(text.substr(at + 1, end - at - 1));
      if (!character.empty()) {
        plain += character;
        // The loop then steps past the semicolon. What was decoded isn't read again, so "&amp;lt;"
        // becomes "&lt;" and not "<".
        at = end;
        continue;
      }
    }
    plain += text[at];
  }
  return plain;
}

// `tag` is what stands between the angle brackets.
std::string Attribute(std::string_view tag, std::string_view name) {
  const std::string lower = Lower(tag);
  for (size_t at = 0; (at = lower.find(name, at)) != lower.npos; ++at) {
    size_t value = lower.find_first_not_of(Spaces, at + name.size());
    // The name needs white space before it and "=" after it, so "href" isn't found inside
    // "data-href".
    if (at == 0 || !IsSpace(lower[at - 1]) || value == lower.npos || lower[value] != '=') continue;
    value = lower.find_first_not_of(Spaces, value + 1);
    if (value == lower.npos) return {};
    const bool isQuoted = lower[value] == '"' || lower[value] == '\'';
    // Positions come from the lowered copy, but the value is cut from `tag`, as its case matters.
    // In `a href="x"` the opening quote is at 7 and the closing one at 9, which leaves one
    // character from 8. Without a closing quote the value runs to the end of the tag.
    const size_t end = isQuoted ? lower.find(lower[value], value + 1) : lower.find_first_of(Spaces, value);
    value += isQuoted;
    return Unescaped(tag.substr(value, end == tag.npos ? tag.npos : end - value));
  }
  return {};
}

class HtmlReader {
 public:
  std::vector<HtmlBlock> Read(std::string_view html) {
    const std::string lower = Lower(html);
    for (size_t at = 0; at < html.size();) {
      const size_t open = std::min(html.find('<', at), html.size());
      AddText(html.substr(at, open - at));
      if (open == html.size()) break;
      if (html.substr(open).starts_with("<!--")) {
        at = After(html, "-->", open);
        continue;
      }
      const size_t close = std::min(html.find('>', open), html.size());
      at = std::min(close + 1, html.size());
      const std::string_view tag = html.substr(open + 1, close - open - 1);
      // The search starts at 1 to keep the slash of a closing tag: "/p" stays "/p", while "br/"
      // becomes "br".
      const std::string name = Lower(tag.substr(0, tag.find_first_of(" \t\r\n/", 1)));
      if (name == "script" || name == "style" || name == "title") {
        // The content of these elements isn't for reading and may hold "<", so it is skipped
        // whole.
        at = After(html, ">", std::min(lower.find("</" + name, at), html.size()));
      } else {
        Enter(name, tag);
      }
    }
    End();
    return std::move(blocks);
  }

 private:
  static size_t After(std::string_view html, std::string_view mark, size_t from) {
    const size_t found = html.find(mark, from);
    return found == html.npos ? html.size() : found + mark.size();
  }

  // White space counts as one blank, and as none at the start of a line.
  void AddText(std::string_view raw) {
    // `text` lasts across tags, so blanks on both sides of a tag also become one. A no-break space
    // isn't in Spaces and stays.
    for (const char letter : Unescaped(raw)) {
      if (IsSpace(letter) && (text.empty() || IsSpace(text.back()))) continue;
      text += IsSpace(letter) ? ' ' : letter;
    }
  }

  // Tags that match no branch, such as "b", change nothing, and their words flow on in the same
  // block.
  void Enter(const std::string& name, std::string_view tag) {
    using enum HtmlBlock::Kind;
    static constexpr std::string_view OwnLines[] = {"p",  "/p",   "div", "/div",  "ul",     "/ul",     "ol",
                                                    "hr", "/li",  "dl",  "dt",    "dd",     "section", "/section",
                                                    "/a", "main", "pre", "table", "/table", "body"};
    if (name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6') {
      End();
      next.kind = Heading;
    } else if (name.size() == 3 && name.starts_with("/h") && name[2] >= '1' && name[2] <= '6') {
      End();
    } else if (name == "br") {
      text += '\n';
    } else if (name == "li") {
      End();
      text = "• ";
    } else if (name == "a" && next.kind != Row) {
      const std::string address = Attribute(tag, "href");
      if (address.empty()) return;
      End();
      next = {.kind = Link, .address = address};
    } else if (name == "img") {
      // Text after a picture still belongs to what surrounds it: a link with words, a picture and
      // more words gives a link, a picture and a link to the same address.
      const HtmlBlock outer{.kind = next.kind, .address = next.address};
      End();
      blocks.push_back({.kind = Picture, .address = Attribute(tag, "src")});
      next = outer;
    } else if (name == "tr") {
      End();
      next.kind = Row;
    } else if (name == "/td" || name == "/th") {
      // A cell that held a block of its own is a line like others.
      next.kind == Row ? next.texts.push_back(TakeText()) : End();
    } else if (name == "/tr" || (next.kind != Row && std::ranges::count(OwnLines, name))) {
      End();
    }
  }

  std::string TakeText() {
    // If there is nothing but white space, npos + 1 is 0 and the whole text goes.
    text.erase(text.find_last_not_of(Spaces) + 1);
    return std::exchange(text, {});
  }

  // A block without any words is dropped along with its address, so empty paragraphs and rows
  // leave no gap.
  void End() {
    if (std::string last = TakeText(); !last.empty()) next.texts.push_back(std::move(last));
    const auto isFilled = [](const std::string& words) { return !words.empty(); };
    if (std::ranges::any_of(next.texts, isFilled)) blocks.push_back(std::move(next));
    next = {};
  }

  std::vector<HtmlBlock> blocks;
  HtmlBlock next;
  std::string text;
};

}  // namespace

std::vector<HtmlBlock> ReadHtml(std::string_view html) { return HtmlReader().Read(html); }

}  // namespace Qel
