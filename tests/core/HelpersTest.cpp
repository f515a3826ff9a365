/*
 * Pins the behaviour of the small helpers for numbers, collections, texts, scene objects and
 * tweens, above all at their edges: halves, overflow, missing elements, empty input and inactive
 * objects. The first three groups are plain calls, while the scene tests use the engine fixture
 * and run frames by hand.
 */
#include "core/ScaleTween.h"
#include "core/helpers/Collections.h"
#include "core/helpers/SceneHelpers.h"
#include "core/helpers/Strings.h"
#include "core/helpers/UIEx.h"
#include "engine/frame/Time.h"
#include "engine/ui/layout/RectTransform.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;

TEST(NumbersTest, Rounding) {
  // Halves go to the even neighbour: 0.5 becomes 0, while 1.5 and 2.5 both become 2.
  for (const auto& [value, rounded] : {std::pair(0.5f, 0), {1.5f, 2}, {2.5f, 2}, {-1.5f, -2}, {-2.6f, -3}}) {
    EXPECT_EQ(Round(value), rounded) << value;
  }
  // A value that misses a whole number by no more than the epsilon counts as that number, so
  // rounding noise doesn't cost a whole step.
  EXPECT_EQ(Floor(-FloatEpsilon), 0);
  EXPECT_EQ(Floor(-0.1f), -1);
  EXPECT_EQ(Ceil(0.1f), 1);
  EXPECT_EQ(FloorToLong(-0.5), -1);
  EXPECT_EQ(Floor(NAN), 0);
  // Values beyond the range stop at its end, as converting them directly would be undefined.
  EXPECT_EQ(Ceil(1e20f), INT32_MAX);
  EXPECT_EQ(FloorToLong(1e20), INT64_MAX);
  // The result is the next multiple of the second argument: 7 goes up to 10, 10 stays, and -7 goes
  // up to -5. A step of 0 gives 0 and no division by zero.
  EXPECT_THAT((std::array{CeilToInt(7, 5), CeilToInt(10, 5), CeilToInt(-7, 5), CeilToInt(7, 0)}),
              ElementsAre(10, 10, -5, 0));
}

TEST(NumbersTest, Wrapping) {
  // The range excludes -180 and includes 180, so a half turn has one form: 540 - 360 = 180, and
  // -180 becomes 180 as well.
  for (const auto& [degrees, wrapped] : {std::pair(180.0f, 180), {181, -179}, {-180, 180}, {540, 180}, {360, 0}}) {
    EXPECT_EQ(RepeatSigned180(degrees), wrapped) << degrees;
  }
  // Both ends belong to the loop, so 0 to 9 has a period of 10: 12 becomes 2 and -1 becomes 9.
  for (const auto& [value, looped] : {std::pair(12.0f, 2), {-1, 9}, {-2, 8}, {10, 0}, {9, 9}}) {
    EXPECT_EQ(LimitLoopFloat(value, 0, 9), looped) << value;
  }
  // Overflow wraps at 32 bits: 10 to the power of 10 leaves 1410065408 after taking away 2 to the
  // power of 32 twice. Negative powers are cut to whole numbers, so 2 to the power of -1 gives 0.
  EXPECT_THAT((std::array{Pow(3, 5), Pow(10, 10), Pow(7, 0), Pow(2, -1), Pow(-1, -3)}),
              ElementsAre(243, 1410065408, 1, 0, -1));
  EXPECT_THAT((std::array{GetDigit(0), GetDigit(-50), GetDigit(9'999'999), GetDigit(INT32_MAX)}),
              ElementsAre(1, 1, 7, 10));
  // The sum wraps around too and doesn't stop at the maximum, unlike the rounding functions.
  EXPECT_EQ(Sum(std::array{INT32_MAX, 1}, std::identity()), INT32_MIN);
}

TEST(CollectionsTest, WhatIsMissingIsTheDefault) {
  const std::vector<int> list{7};
  EXPECT_THAT((std::array{GetOrDefault(list, -1), GetOrDefault(list, 0), GetOrDefault(list, 1)}), ElementsAre(0, 7, 0));
  const std::map<int, int> map{{1, 7}};
  EXPECT_THAT((std::array{GetOrDefault(map, 0), GetOrDefault(map, 1)}), ElementsAre(0, 7));
  EXPECT_EQ(RandomElement(list), 7);
  EXPECT_EQ(RandomElement(std::vector<int>()), 0);
}

TEST(CollectionsTest, GroupsFiltersAndShuffles) {
  std::vector<int> list{1, 2, 3, 4, 5, 6, 7};
  // Seven elements in threes give groups of 3, 3 and 1, so the last one may be short.
  const auto groups = Chunk(list, 3);
  ASSERT_EQ(groups.size(), 3);
  EXPECT_TRUE(std::ranges::equal(groups[1], std::array{4, 5, 6}));
  EXPECT_EQ(groups[2].size(), 1);
  EXPECT_THROW(Chunk(list, 0), std::invalid_argument);

  std::vector<int> buffer{99};
  // The old 99 is gone, so FindAll empties the buffer before it fills it. The next check relies on
  // the 6 left there.
  EXPECT_THAT(FindAll(list, [](int n) { return n > 5; }, buffer), ElementsAre(6, 7));
  EXPECT_FALSE(AddIfNotContains(buffer, 6));

  // A fixed seed makes the order repeatable. With a random one, 1 shuffle in 5040 would leave the
  // list sorted and fail the test.
  Random::Shared() = Random(1);
  Shuffle(list);
  EXPECT_FALSE(std::ranges::is_sorted(list));
  EXPECT_THAT(list, UnorderedElementsAre(1, 2, 3, 4, 5, 6, 7));
}

TEST(StringsTest, CasesAndSearches) {
  EXPECT_EQ(SnakeToUpperCamel("battle_chat_log"), "BattleChatLog");
  EXPECT_EQ(SnakeToUpperCamel("__a__b"), "AB");
  // An underscore goes only between a small letter and a capital, so the run of capitals in
  // XMLReader isn't split.
  EXPECT_EQ(CamelToLowerSnake("aBcD"), "a_bc_d");
  EXPECT_EQ(CamelToLowerSnake("XMLReader"), "xmlreader");
  // The last argument counts matches from 1, and matches may overlap: "aa" is found at 0, 1 and 2,
  // so the second is at 1 and there is no fourth.
  EXPECT_EQ(FindExactIndexOf("aaaa", "aa", 2), 1);
  EXPECT_EQ(FindExactIndexOf("aaaa", "aa", 4), std::string::npos);
  EXPECT_EQ(FindExactIndexOf("aaaa", "aa", 0), std::string::npos);
}

TEST(StringsTest, NumberTexts) {
  // The width isn't always filled up: 42 with "0000" stays "42", while 123 becomes "0123".
  EXPECT_THAT((std::array{ToStringFast(5), ToStringFast(5, "00"), ToStringFast(5, ""), ToStringFast(42, "0000"),
                          ToStringFast(123, "0000"), ToStringFast(-3, "00"), ToStringFast(-3, "")}),
              ElementsAre("5", "05", "05", "42", "0123", "-03", "-3"));
  EXPECT_EQ(ToStringPercentage(-1), "-1%");
}

using SceneHelpersTest = EngineTest;

TEST_F(SceneHelpersTest, ABoxFollowsItsPoseAndIncludesItsFaces) {
  const Ref<SceneObject> box = SceneObject::Create("Box");
  EXPECT_TRUE(IsOBBInclude(*box, {0.5f, 0, 0}));
  EXPECT_FALSE(IsOBBInclude(*box, {0.5001f, 0, 0}));
  LoadLocal(*box, {{0, 5, 0}, FromEuler({0, 45, 0}), {1, 1, 10}});
  // The long side is turned to the diagonal. The point is about 4.24 from the middle, within the
  // half length of 5. Its mirror image lies as far along the thin side, whose half is 0.5.
  EXPECT_TRUE(IsOBBInclude(*box, {3, 5, 3}));
  EXPECT_FALSE(IsOBBInclude(*box, {-3, 5, 3}));
}

TEST_F(SceneHelpersTest, WholeTrees) {
  const Ref<Scene> scene = Scenes::I()->Load(*ParseTemplate(R"({"children": [
    {"name": "On", "children": [{"name": "A", "children": [{"name": "Deep"}]}, {"name": "B"}]},
    {"name": "Off", "active": false, "components": {"ScaleTween": {}}}]})"));
  ASSERT_THAT(FindRootObjects(), SizeIs(1));
  EXPECT_THAT(FindObjectsOfType<ScaleTween>(*scene, Inactive::Skip), IsEmpty());
  EXPECT_THAT(FindObjectsOfType<ScaleTween>(*scene, Inactive::Include), SizeIs(1));

  const Ref<SceneObject> root = FindRootObjects().front();
  SetLayerRecursively(*root, 7);
  EXPECT_EQ(root->FindDeepChild("Deep")->Layer(), 7);
  DestroyChildren(*root);
  // Destroyed children are counted out only after a frame has run.
  RunFrames();
  EXPECT_EQ(root->ChildCount(), 0);
}

TEST_F(SceneHelpersTest, OneEdgeOfARectangleMovesAlone) {
  // The margin's order is left, top, right, bottom. The pivot is off the middle on purpose for
  // this check: a setter that moved the edge but forgot the pivot would give wrong bounds.
  const Ref<SceneObject> page = Instantiate(ParseTemplate(R"({"components": {"RectTransform": {"size": [200, 400]}},
    "children": [{"components": {"RectTransform": {"margin": [10, 20, 10, 30], "pivot": [0.5, 0.25]}}}]})"));
  RectTransform& body = RectTransform::Of(*page->Child(0));
  EXPECT_EQ(UIEx::GetTop(body), 20);
  EXPECT_EQ(UIEx::GetBottom(body), 30);
  UIEx::SetTop(body, 100);
  // The page reaches from -200 to 200 in height, so a top margin of 100 puts the edge at 100, and
  // the bottom stays at -200 + 30 = -170.
  EXPECT_EQ(body.BoundsIn(*page), Rect::MinMax({-90, -170}, {90, 100}));
  UIEx::SetBottom(body, 0);
  EXPECT_EQ(body.BoundsIn(*page), Rect::MinMax({-90, -200}, {90, 100}));
  EXPECT_EQ(UIEx::GetHeight(body), 300);
}

TEST_F(SceneHelpersTest, ATweenRunsInRealTimeAndMayBePlayedAgainFromItsEnd) {
  // With game time standing still, only a tween that uses real time can move.
  Time::SetScale(0);
  const Ref<SceneObject> icon = SceneObject::Create("Icon");
  const Ref<ScaleTween> tween = icon->Add<ScaleTween>();
  std::vector<float> ends;
  const auto note = [&](Ref<SceneObject> target) { ends.push_back(target->LocalScale().x); };
  // The false plays the tween backwards, from 5 to 1. Its end callback starts it forwards at once,
  // before noting the scale, which is therefore still 1.
  tween->Play(icon, Vec3(1), Vec3(5), 1, false, [&](Ref<SceneObject> target) {
    tween->Play(true, note);
    note(target);
  });
  RunFrames(1, 0.25);
  // A quarter of the way back from 5 to 1 is 5 - 4 * 0.25 = 4.
  EXPECT_EQ(icon->LocalScale(), Vec3(4));
  RunFrames(3, 0.25);
  // The first run ended after one second, but its callback has already begun the second, so the
  // tween must not report that it is complete.
  EXPECT_FALSE(tween->IsComplete());
  RunFrames(8, 0.25);
  EXPECT_THAT(ends, ElementsAre(1, 5));
  EXPECT_TRUE(tween->IsComplete());
}

}  // namespace
}  // namespace Qel
