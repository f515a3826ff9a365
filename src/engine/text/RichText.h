#pragma once

#include <optional>
#include <string>

#include "engine/base/Math.h"
#include "engine/base/Recycled.h"

namespace Qel {

// How a stretch of a text differs from the rest.
struct TextStyle {
  std::optional<Color> color;
  std::optional<float> size;
  bool bold = false;
  bool italic = false;
};

// A text without its tags, and what they meant.
struct RichText {
  struct Span {
    size_t start = 0;  // it lasts until the next one starts
    TextStyle style;
  };

  static RichText Plain(std::u32string characters) { return {std::move(characters), {Span()}}; }
  // Knows <color=red>, <color=#rgb>, <color=#rrggbb>, <color=#rrggbbaa>, <size=40>, <b>, <i> and their ends.
  // Whatever else looks like a tag stays text.
  static RichText Parse(std::u32string_view tagged);
  // Returns `text` so that Parse finds no tag in it: for what players have written, within a text that has tags.
  static std::string Escape(std::string_view text);
  // The first `count` characters, and "…".
  RichText ShortenedTo(size_t count) const;

  std::u32string characters;
  RecycledVector<Span> spans;  // at least one
};

}  // namespace Qel
