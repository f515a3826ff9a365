/*
 * Pins down the pattern language through tables of value, pattern and expected text: first single
 * values, then whole texts with placeholders, then patterns that must throw FormatError.
 */
#include <limits>

#include <gtest/gtest.h>

#include "engine/format/Format.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;

TEST(Format, WritesNumbersAndDatesByTheirPatterns) {
  const std::chrono::local_seconds date = std::chrono::local_days(2021y / 3 / 7) + 9h + 5min + 40s;
  // Rounding goes by the shortest decimal form, halves away from zero: 2.675f gives 2.68 although
  // its binary value is slightly less. Commas right before the point divide by a thousand each, so
  // "0,,.0M" makes 1.25 and then 1.3 of 1250000. The section is chosen after rounding, so 0.2
  // counts as zero.
  const struct {
    FormatArgument value;
    std::string_view pattern, expected;
  } cases[] = {
      {7, "0000", "0007"},
      {12345, "0000", "12345"},
      {-7, "00", "-07"},
      {5, "#,00", "05"},
      {1234567, "#,0", "1,234,567"},
      {std::numeric_limits<int64_t>::min(), "#,0", "-9,223,372,036,854,775,808"},
      {0, "#", ""},
      {1234567, "000-0000", "123-4567"},
      {1250000, "0.0,,", "1250000.0"},
      {1250000, "0,,.0M", "1.3M"},
      {0.1f, "", "0.1"},
      {3.0f, "", "3"},
      {2.675f, "0.00", "2.68"},
      {2.5, "0", "3"},
      {0.5, "0", "1"},
      {0.05, "0", "0"},
      {999.996, "#,0.##", "1,000"},
      {1.5f, "0.##秒", "1.5秒"},
      {0.5f, ".0", ".5"},
      {12.5f, ".0", "12.5"},
      {0.005, "0.00", "0.01"},
      {-0.001f, "0.0", "0.0"},
      {0.15f, "0%", "15%"},
      {0.0f, "0%", "0%"},
      {15, "0\\%", "15%"},
      {3, "'#'0", "#3"},
      {3, "+0;(0);none", "+3"},
      {-3, "+0;(0);none", "(3)"},
      {0.2, "+0;(0);none", "none"},
      {3.14159, "F2", "3.14"},
      {3.5f, "f0", "4"},
      {1234.5, "N", "1,234.50"},
      {0.125, "P1", "12.5%"},
      {-5, "D2", "-05"},
      {10, "x2", "0a"},
      {std::numeric_limits<float>::quiet_NaN(), "0.0", "NaN"},
      {"text", "0000", "text"},
      {date, "", "2021/03/07 09:05:40"},
      {date, "yy年M月d日 H\\:mm 's'", "21年3月7日 9:05 s"},
  };
  for (const auto& [value, pattern, expected] : cases) EXPECT_EQ(FormatValue(value, pattern), expected) << pattern;
}

TEST(Format, FillsPlaceholders) {
  EXPECT_EQ(Format("{1} Lv.{0:#,00} {1}", 7, std::string("弾")), "弾 Lv.07 弾");
  // Width counts characters and not bytes, a negative one pads on the right, and a longer text
  // such as 1.3 isn't cut.
  EXPECT_EQ(Format("[{0,3}][{0,-3}][{1,2:0.0}]", "弾", 1.25f), "[  弾][弾  ][1.3]");
  EXPECT_EQ(Format("{{{0}}} {{0}}", 1), "{1} {0}");
  EXPECT_EQ(Format("no arguments"), "no arguments");
}

TEST(Format, RefusesWhatIsMalformedOrAbsurd) {
  const std::string millionDigits = "{0:" + std::string(1'000'000, '0') + "}";
  // Only argument 0 is given, so "{1}" fails too. Huge widths and digit counts are refused rather
  // than filled.
  for (const std::string& pattern :
       std::vector<std::string>{"{1}", "{", "}", "{0", "{}", "{name}", "{0,}", "{0:{}", "{0:Q}", "{0:D}",
                                "{0:F1000000}", "{0,1000000}", "{99999999999}", millionDigits}) {
    EXPECT_THROW(Format(pattern, 1.5), FormatError) << pattern.substr(0, 20);
  }
}

}  // namespace
}  // namespace Qel
