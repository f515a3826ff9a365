/*
 * Checks that repair puts U+FFFD for malformed bytes and that exactly the texts it leaves alone
 * count as valid.
 */
#include <gtest/gtest.h>

#include "engine/base/Utf8.h"

namespace Qel {

TEST(Utf8, RepairsWhatIsMalformedAndNothingElse) {
  // A cut but well-begun sequence such as E6 BC gives one mark, otherwise each bad byte gives its
  // own.
  const std::pair<std::string, std::string> cases[] = {
      {"aé漢😀\U0010FFFF", "aé漢😀\U0010FFFF"},
      {"a\x80z", "a\uFFFDz"},
      {"\xE6\xBCz\xE6", "\uFFFDz\uFFFD"},                // cut short
      {"\xC0\xAF", "\uFFFD\uFFFD"},                      // overlong
      {"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"},            // a surrogate
      {"\xF4\x90\x80\x80", "\uFFFD\uFFFD\uFFFD\uFFFD"},  // beyond the last code point
  };
  for (const auto& [text, repaired] : cases) {
    EXPECT_EQ(Utf8::Repaired(text), repaired);
    EXPECT_EQ(Utf8::IsValid(text), text == repaired);
  }
}

}  // namespace Qel
