#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Qel {

// A piece of a web page that stands on lines of its own.
struct HtmlBlock {
  enum class Kind { Heading, Paragraph, Link, Row, Picture };

  Kind kind = Kind::Paragraph;
  std::vector<std::string> texts;  // one, or the cells of a table's row
  std::string address;             // of a link or a picture, as it stands in the page

  bool operator==(const HtmlBlock&) const = default;
};

// Takes the readable parts out of an HTML text, which may be malformed: a page comes from outside.
std::vector<HtmlBlock> ReadHtml(std::string_view html);

}  // namespace Qel
