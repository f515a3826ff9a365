/*
 * Pins down how addresses are split into scheme, host, port and target, how they are written back,
 * and how references and file paths become addresses. The expected values are literals, so a
 * change in normalisation shows as a difference in text.
 */
#include <gtest/gtest.h>

#include "engine/net/NetError.h"
#include "engine/net/Url.h"

namespace Qel {
namespace {

TEST(Url, IsReadIntoPartsThatAreSafeToSend) {
  EXPECT_EQ(Url::Parse("HTTPS://Example.org/a b/../あ?x=1 2#top"),
            (Url{"https", "example.org", 443, "/%E3%81%82?x=1%202"}));
  EXPECT_EQ(Url::Parse("ws://[::1]:8080?q"), (Url{"ws", "::1", 8080, "/?q"}));
  // The line break is escaped, so what follows stays in the target and can't begin a header line.
  EXPECT_EQ(Url::Parse("http://h/a\r\nHost: x").target, "/a%0D%0AHost:%20x");
  EXPECT_EQ(Url::Parse("ws://[::1]:8080").Text(), "ws://[::1]:8080/");
  EXPECT_EQ(Url::Parse("http://h:80/a%20b").Text(), "http://h/a%20b");
}

TEST(Url, RefusesWhatNamesNoServer) {
  for (const char* text : {"", "h/path", "http:/h", "http://", "http://h:0", "http://h:65536",
                           "http://h:", "http://h:x", "http://user@h/", "http://a b/", "http://::1/", "://h"}) {
    EXPECT_THROW(Url::Parse(text), NetError) << text;
  }
}

TEST(Url, ResolvesReferences) {
  const Url base = Url::Parse("http://h:81/a/b?q=/x");
  const std::pair<const char*, const char*> cases[] = {
      {"c", "http://h:81/a/c"},         {"../../c/.", "http://h:81/c/"}, {"/c?d", "http://h:81/c?d"},
      {"?r", "http://h:81/a/b?r"},      {"//other/c", "http://other/c"}, {"https://s", "https://s/"},
      {"#top", "http://h:81/a/b?q=/x"},
  };
  for (const auto& [reference, expected] : cases) EXPECT_EQ(base.Resolve(reference).Text(), expected);
}

TEST(Url, CarriesAnyFileName) {
  const std::string path = "/tmp/100% あ?#.txt";
  EXPECT_EQ(Url::Parse(Url::OfFile(path).Text()).Path(), path);
}

TEST(Url, EscapesAndUnescapes) {
  EXPECT_EQ(EscapeUrl("a-b/c d&é"), "a-b%2Fc%20d%26%C3%A9");
  // Neither %zz nor the cut-off %4 has two hex digits after the percent sign, so both pass
  // unchanged, as does the plus.
  EXPECT_EQ(UnescapeUrl("%41%6a%zz+%4"), "Aj%zz+%4");
}

}  // namespace
}  // namespace Qel
