/*
 * Checks where rectangles end up on a screen of 1000 by 1000, from plain anchors to nested layout
 * groups, and how often layout work is done. Tests build a canvas with Show, compare PlaceOf with
 * places worked out by hand, then change a text, a parent or the screen and compare again. Places
 * are given as x, y, width and height from the bottom left. Most changes need RunFrames or
 * Canvas::ForceUpdate before the new layout can be read.
 */
#include "engine/render/Camera.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/LayoutGroup.h"
#include "tests/engine/ui/InterfaceTest.h"

namespace Qel {
namespace {

using LayoutTest = SquareScreenTest;

// Reports a fixed size whatever its members are, so a change inside it cannot alter its own size,
// and counts how often it has to place them.
class CountingGroup : public LayoutGroup {
 public:
  void Arrange(int, MemberList) override { ++arranged; }
  LayoutSizes MeasureMembers(int, MemberList) override { return {50, 50}; }

  int arranged = 0;
};
// Lets a template name CountingGroup among its components.
const Registered<CountingGroup> registered;

TEST_F(LayoutTest, WhatATemplateLeavesOutFollowsFromTheRest) {
  // Margins run left, top, right, bottom: [10, 20, 30, 40] leaves 1000 - 10 - 30 = 960 by 1000 -
  // 20 - 40 = 940, starting at (10, 40). A size alone is centred: (1000 - 100) / 2 = 450. With the
  // anchor at the left and the pivot at 0.5, half of the 100 hangs outside, at -50.
  const std::pair<const char*, Rect> cases[] = {
      {"", {0, 0, 1000, 1000}},
      {R"("size": [100, 50])", {450, 475, 100, 50}},
      {R"("margin": [10, 20, 30, 40])", {10, 40, 960, 940}},
      {R"("anchor": "TopRight", "size": [100, 50], "margin": 10)", {890, 940, 100, 50}},
      {R"("anchor": "BottomStretch", "size": [0, 50], "position": [0, 5])", {0, 5, 1000, 50}},
      {R"("anchor": "Left", "pivot": [0.5, 0], "size": [100, 50])", {-50, 500, 100, 50}},
      {R"("anchor": [0.5, 0, 1, 0.25])", {500, 0, 500, 250}},
  };
  for (const auto& [fields, place] : cases) {
    Show(fmt::format(R"({{"children": [{{"name": "A", "components": {{"RectTransform": {{{}}}}}}}]}})", fields));
    EXPECT_EQ(PlaceOf("A"), place) << fields;
  }
}

TEST_F(LayoutTest, ARectangleFollowsItsObjectItsParentAndItsCopy) {
  Show(R"({"name": "Panel", "components": {"RectTransform": {"anchor": "BottomLeft", "size": [200, 200]}}},
          {"name": "A", "components": {"RectTransform": {"anchor": "TopRight", "size": [10, 10]}}})");
  // The anchor is the corner (1000, 1000), so the position (900, 800) is stored as (-100, -200)
  // from there.
  Find("A")->SetPosition({900, 800, 0});
  EXPECT_EQ(Find<RectTransform>("A")->AnchoredPosition(), Vec2(-100, -200));
  Instantiate(*Find("A"), canvas);
  EXPECT_EQ(PlaceOf("A(Clone)"), PlaceOf("A"));

  ResizeScreen({2000, 1000});
  RunFrames();
  // The corner has moved to (2000, 1000), which puts the pivot, A's upper right, at (1900, 800)
  // and the rectangle 10 further left and down.
  EXPECT_EQ(PlaceOf("A"), Rect(1890, 790, 10, 10));
  Find("A")->SetParent(Find("Panel"), Keep::WorldPose);
  EXPECT_EQ(PlaceOf("A"), Rect(1890, 790, 10, 10));
  // Keeping the local pose applies (-100, -200) to the panel's corner at (200, 200) instead: the
  // upper right comes to (100, 0).
  Find("A(Clone)")->SetParent(Find("Panel"), Keep::LocalPose);
  EXPECT_EQ(PlaceOf("A(Clone)"), Rect(90, -10, 10, 10));
}

TEST_F(LayoutTest, AScaledCanvasIsTheSameThroughACamera) {
  Show(R"({"name": "Safe", "components": {"SafeAreaFitter": {}},
           "children": [{"name": "A", "components": {"RectTransform": {"anchor": "TopLeft", "size": [100, 100]}, "HitArea": {}}}]})");
  canvas->Add<CanvasScaler>();
  // Half the size of the 1920 by 1080 canvas, so its units are half pixels: A's 100 become 50. The
  // safe area begins at x 40, and A hangs from the top at 540 - 50 = 490.
  Screen::I()->Reshape({960, 540}, {40, 0, 920, 540});
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  // An arbitrary pose, since a canvas in camera mode must look the same wherever the camera
  // stands.
  camera->object->SetPose({3, 4, 5}, FromEuler({20, 70, 0}));
  for (const Canvas::Mode mode : {Canvas::Mode::Overlay, Canvas::Mode::Camera}) {
    canvas->Get<Canvas>()->SetMode(mode, camera);
    EXPECT_EQ(canvas->Get<RectTransform>()->Size(), Vec2(1920, 1080));
    EXPECT_EQ(PlaceOf("A"), Rect(40, 490, 50, 50));
    EXPECT_NEAR(Find<RectTransform>("A")->ScreenToLocal({65, 515})->x, 50, 0.1);
    EXPECT_EQ(Canvas::Raycast({65, 515}).object, Find("A"));
  }
}

TEST_F(LayoutTest, ALineSharesItsRoom) {
  // Padding and two gaps leave 1000 - 20 - 40 = 940; Fixed takes 100 and the preferred width of
  // Two 240. The remaining 600 are shared 1 to 2, so One gets 200 and Two 240 + 400 = 640. Ignored
  // takes neither room nor a gap.
  Show(
      R"({"name": "Line", "components": {"HorizontalLayoutGroup": {"padding": 10, "spacing": 20, "align": "Left"}}, "children": [
    {"name": "Fixed", "components": {"RectTransform": {"size": [100, 50]}}},
    {"name": "Ignored", "components": {"RectTransform": {}, "LayoutElement": {"ignoreLayout": true}}},
    {"name": "One", "components": {"LayoutElement": {"flexibleWidth": 1}}},
    {"name": "Two", "components": {"LayoutElement": {"flexibleWidth": 2, "preferredWidth": 240}}}]})");
  EXPECT_EQ(PlaceOf("Fixed"), Rect(10, 475, 100, 50));
  EXPECT_EQ(PlaceOf("Ignored"), Rect(0, 0, 1000, 1000));
  EXPECT_EQ(PlaceOf("One"), Rect(130, 10, 200, 980));
  EXPECT_EQ(PlaceOf("Two"), Rect(350, 10, 640, 980));

  Destroy(Find("One"));
  Find("Fixed")->SetActive(false);
  // Lays out at once, without a frame. Neither the destroyed nor the inactive member may leave a
  // gap behind.
  Canvas::ForceUpdate();
  EXPECT_EQ(PlaceOf("Two"), Rect(10, 10, 980, 980));
}

TEST_F(LayoutTest, HeightsFollowFromWidthsThroughNestedGroups) {
  Show(R"({"name": "Column", "components": {"RectTransform": {"anchor": "TopStretch"}, "VerticalLayoutGroup": {},
                                            "ContentSizeFitter": {"height": true}}, "children": [
    {"components": {"HorizontalLayoutGroup": {}}, "children": [
      {"components": {"RectTransform": {"size": [600, 10]}}},
      {"name": "Words", "components": {"Text": {"size": 80, "text": "あいうえお"}}}]},
    {"components": {"GridLayoutGroup": {"cellSize": [400, 30]}}, "children": [{}, {}, {"name": "Third"}]}]})");
  // Words has 1000 - 600 = 400, just enough for five characters of 80 on one line, which is 100
  // high. The grid fits two cells of 400 side by side, so three need two rows: 100 + 60 = 160.
  EXPECT_EQ(PlaceOf("Column"), Rect(0, 840, 1000, 160));
  EXPECT_EQ(PlaceOf("Third"), Rect(0, 840, 400, 30));

  Find<Text>("Words")->SetText("あいうえおか");
  RunFrames();
  // Six characters need 480 and wrap into a second line: 200 + 60.
  EXPECT_EQ(PlaceOf("Column").height, 260);
  ResizeScreen({1200, 1000});
  RunFrames();
  // With 1200 the words get 600 and fit on one line again, and the three cells fit in one row: 100
  // + 30.
  EXPECT_EQ(PlaceOf("Column").height, 130);
}

TEST_F(LayoutTest, OnlyWhatHasChangedIsLaidOutAgain) {
  Show(R"({"components": {"VerticalLayoutGroup": {}}, "children": [
    {"name": "Words", "components": {"Text": {}}},
    {"name": "Still", "components": {"CountingGroup": {}}, "children": [{"name": "Inner", "components": {"Text": {}}}]}]})");
  Find<Text>("Words")->SetText("a");
  RunFrames();
  const Ref<CountingGroup> group = Find<CountingGroup>("Still");
  // Reset only after a frame has settled the first layout, which would otherwise be counted too.
  group->arranged = 0;
  Find<Text>("Words")->SetText("two\nlines");
  RunFrames(3);
  EXPECT_EQ(group->arranged, 0);
  Find<Text>("Inner")->SetText("a");
  // Two changes before the next frame must cost one layout, not two.
  Find<Text>("Inner")->SetText("b");
  RunFrames(3);
  EXPECT_EQ(group->arranged, 2);  // once for each axis
}

TEST_F(LayoutTest, AContradictionCostsOneLineAndTheGroupWins) {
  Show(R"({"components": {"VerticalLayoutGroup": {}}, "children": [
    {"name": "Words", "components": {"Text": {"text": "a"}, "ContentSizeFitter": {"width": true}}}]})");
  Find<Text>("Words")->SetText("b");
  RunFrames(3);
  EXPECT_EQ(PlaceOf("Words").width, 1000);
  const std::string log = LogText();
  EXPECT_NE(log.find("contradicts"), std::string::npos);
  // Equal first and last places mean a single entry, even after the second layout. The check
  // before is needed because both searches would also agree if nothing were found.
  EXPECT_EQ(log.find("contradicts"), log.rfind("contradicts"));
}

}  // namespace
}  // namespace Qel
