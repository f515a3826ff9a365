/*
 * Checks that reading takes comments and trailing commas, keeps members in their order and names
 * the line of a fault, and that written text reads back.
 */
#include <gmock/gmock.h>

#include "engine/base/Json.h"

namespace Qel {
namespace {

TEST(Json, ReadsContentSyntaxAndKeepsTheOrderOfMembers) {
  const Json json = Json::Parse("// a comment\n{\"z\": [1, 2.5,], \"a\": {\"名\": \"x\\n\"},}");
  EXPECT_EQ(json.ToText(), "{\"z\":[1,2.5],\"a\":{\"名\":\"x\\n\"}}");
  EXPECT_EQ(Json::Parse(json.ToPrettyText()), json);
}

TEST(Json, TellsTheLineOfAFault) {
  EXPECT_THAT([] { Json::Parse("{\n\"a\": 1\n\"b\": 2}"); },
              testing::ThrowsMessage<JsonError>(testing::StartsWith("line 3")));
}

TEST(Json, WhatItWritesCanBeReadAgain) {
  EXPECT_EQ(Json(0.1f).ToText(), "0.1");
  EXPECT_TRUE(std::isnan(Json::Parse(Json(NAN).ToText()).AsFloat()));
  // The lone FF and the cut-short E3 81 each come back as one U+FFFD.
  EXPECT_EQ(Json::Parse(Json("あ\xff-\xe3\x81").ToText()).AsText(), "あ\uFFFD-\uFFFD");
}

}  // namespace
}  // namespace Qel
