/*
 * Plays scripted touches on small interfaces and compares what the objects under the fingers
 * report. An Ear appends a word for an event it receives, and Heard() takes the words out, so an
 * expected string covers what came since the last call, in order. Other tests ask Canvas::Raycast
 * which object lies at a point. Script positions are fractions of the screen while raycast points
 * are in its units, 1000 to a side, so 0.03 in a script is 30 units.
 */
#include "engine/render/Camera.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/EventTrigger.h"
#include "tests/engine/ui/InterfaceTest.h"

namespace Qel {
namespace {

// What it has heard, as words; a run of drags is one.
class Ear : public Component, public IPressHandler, public IDragHandler {
 public:
  void Fields(FieldVisitor& f) override { f("takesDrags", takesDrags); }
  void OnPointerDown(const PointerEvent& event) override { heard += fmt::format("down{} ", event.pointerId); }
  void OnPointerUp(const PointerEvent& event) override { heard += event.isCancelled ? "cancel " : "up "; }
  void OnPointerClick(const PointerEvent&) override { heard += "click "; }
  void OnPointerExit(const PointerEvent&) override { heard += "exit "; }
  bool TakesDrag(const PointerEvent&) const override { return takesDrags; }
  void OnBeginDrag(const PointerEvent&) override { heard += "begin "; }
  void OnDrag(const PointerEvent&) override { heard += heard.ends_with("drag ") ? "" : "drag "; }
  void OnEndDrag(const PointerEvent& event) override {
    heard += "end@" + (event.hovered ? event.hovered->name : "nothing");
  }

  bool takesDrags = false;
  std::string heard;
};

class LeftHalfOnly : public Component, public IRaycastFilter {
  bool IsHitAt(Vec2 point) const override { return point.x < 500; }
};
const Registered<Ear, LeftHalfOnly> registered;

class PointerTest : public SquareScreenTest {
 protected:
  PointerTest() {
    // Key takes no drags, so a drag that starts on it has to find Pad. Cover comes last, thus on
    // top, and stays inactive until a test needs it.
    Show(R"(
      {"name": "Pad", "components": {"HitArea": {}, "Ear": {"takesDrags": true}}, "children": [
        {"name": "Key", "components": {"RectTransform": {"size": [100, 100]}, "Ear": {}},
         "children": [{"name": "Caption", "components": {"Text": {"text": "押す"}}}]}]},
      {"name": "Cover", "active": false, "components": {"CanvasGroup": {}, "Shape": {}}})");
  }
  std::string Heard(std::string_view name) { return std::exchange(Find<Ear>(name)->heard, {}); }
  std::string HitAt(Vec2 point) const { return Canvas::Raycast(point).object->name; }
};

TEST_F(PointerTest, ATapBubblesToTheNearestHandlerAndNoFurther) {
  // 5 units stay within the drag threshold, so it's still a click. The press lands on Caption,
  // which has no handler, and climbs to Key.
  Play(R"(drag "押す" ~0.005,0)");
  EXPECT_EQ(Heard("Key"), "down0 up click ");
  EXPECT_EQ(Heard("Pad"), "");
}

TEST_F(PointerTest, ADragPastTheThresholdTakesThePointerFromTheButton) {
  // 30 units are past the threshold but still within Key, which reaches 50 from its centre; hence
  // no exit, and the drag ends over Caption, the innermost object there.
  Play(R"(drag "Key" ~0.03,0)");
  EXPECT_EQ(Heard("Key"), "down0 up ");
  EXPECT_EQ(Heard("Pad"), "begin drag end@Caption");
}

TEST_F(PointerTest, APressIsKeptOutsideButMakesNoClick) {
  // With no taker for the drag, Key keeps the pointer and hears it leave.
  Find<Ear>("Pad")->takesDrags = false;
  Play(R"(drag "Key" 0.9,0.9)");
  EXPECT_EQ(Heard("Key"), "down0 exit up ");
  Play(R"(down 0 "Key"; cancel 0)");
  EXPECT_EQ(Heard("Key"), "down0 cancel ");
}

TEST_F(PointerTest, FingersAreFollowedApart) {
  Play(R"(down 0 0.1,0.1; move 0 0.2,0.2 0.1; down 1 "Key"; wait 0.1; up 1)");
  EXPECT_EQ(Heard("Key"), "down1 up click ");
  EXPECT_EQ(Heard("Pad"), "down0 begin drag ");
  EXPECT_TRUE(EventSystem::I()->IsPointerOverInterface(0));
  EXPECT_FALSE(EventSystem::I()->IsPointerOverInterface(1));
}

TEST_F(PointerTest, WhatIsHiddenUnderAFingerHearsTheEndAtOnce) {
  Play("down 0 0.1,0.1; move 0 0.2,0.2 0.1");
  Heard("Pad");
  Find("Pad")->SetActive(false);
  RunFrames();
  EXPECT_EQ(Heard("Pad"), "cancel end@nothing");
  Find("Pad")->SetActive(true);
  // The finger was never lifted, so the drag starts anew without a second down, and no up follows
  // because the press was cancelled.
  Play("move 0 0.3,0.3; up 0");
  EXPECT_EQ(Heard("Pad"), "begin drag end@Pad") << "a finger that stays down drags on";
}

TEST_F(PointerTest, WhatAppearsUnderRestingFingersCanTakeThemOver) {
  Find("Cover")->Add<Ear>()->takesDrags = true;
  Play(R"(down 0 0.1,0.1; down 1 "Key"; wait 0.1)");
  Heard("Pad");
  Heard("Key");
  Find("Cover")->SetActive(true);
  // Nothing moved, so no drag had begun and the old owners hear a cancel without an end. Cover
  // then gets a down of its own for both fingers.
  EventSystem::I()->TakePointers(Find("Cover"));
  RunFrames();
  EXPECT_EQ(Heard("Pad") + Heard("Key"), "cancel cancel ");
  EXPECT_EQ(Heard("Cover"), "down0 down1 ");
  Play("move 0 0.2,0.1; up 0");
  EXPECT_EQ(Heard("Cover"), "begin drag up end@Cover");
}

TEST_F(PointerTest, NoClickReachesWhatLiesBeneath) {
  Find("Cover")->SetActive(true);
  Play("tap 0.5,0.5");
  EXPECT_THROW(Play(R"(tap "Key")"), ScriptError);
  // Neither a disabled button nor full transparency lets the pointer through to Key.
  Find("Cover")->Add<Button>()->SetInteractable(false);
  Find<CanvasGroup>("Cover")->SetAlpha(0);
  Play("tap 0.5,0.5");
  EXPECT_EQ(Heard("Key") + Heard("Pad"), "");
}

TEST_F(PointerTest, WhatLetsPointersThrough) {
  const Ref<SceneObject> cover = Find("Cover");
  // Each way lets pointers through when on and blocks them again when off, so the next starts from
  // a blocking Cover. Their order matters: the last two get the Canvas that the one before them
  // adds. As a sibling index, 0 puts Cover beneath Pad and 1 back on top.
  const std::function<void(bool)> ways[] = {
      [&](bool on) { cover->Get<CanvasGroup>()->SetBlocksRaycasts(!on); },
      [&](bool on) { cover->Get<Graphic>()->raycastTarget = !on; },
      [&](bool on) { cover->SetLocalScale(Vec3(!on)); },
      [&](bool on) { cover->SetSiblingIndex(!on); },
      [&](bool on) { cover->GetOrAdd<LeftHalfOnly>()->SetEnabled(on); },
      [&](bool on) { cover->GetOrAdd<Canvas>()->SetEnabled(!on); },
      [&](bool on) { cover->Get<Canvas>()->SetTakesPointers(!on); },
      [&](bool on) { cover->Get<Canvas>()->SetSortOrder(on ? -1 : 1); },
  };
  cover->SetActive(true);
  for (const auto& way : ways) {
    way(true);
    EXPECT_EQ(HitAt({900, 900}), "Pad") << &way - ways;
    way(false);
    EXPECT_EQ(HitAt({900, 900}), "Cover") << &way - ways;
  }
}

TEST_F(PointerTest, WhatAMaskCutsAwayTakesNoPointer) {
  Show(R"({"name": "Window", "components": {"RectTransform": {"size": [200, 200]}, "Mask": {}},
           "children": [{"name": "Large", "components": {"RectTransform": {"size": [900, 900]}, "HitArea": {}}}]})");
  // Window is 200 wide around 500, so it shows x from 400 to 600. Large reaches to 950, yet at 610
  // the mask has cut it away and Pad is hit. Moved by 50, the window ends at 650 and 610 hits
  // Large.
  EXPECT_EQ(HitAt({590, 500}), "Large");
  EXPECT_EQ(HitAt({610, 500}), "Pad");
  Find<RectTransform>("Window")->SetAnchoredPosition({50, 0});
  EXPECT_EQ(HitAt({610, 500}), "Large");
}

TEST_F(PointerTest, ACanvasThatIsNotOnTheScreenTakesNoPointer) {
  const Ref<Camera> camera = SceneObject::Create("Camera")->Add<Camera>();
  const auto isHit = [] { return bool(Canvas::Raycast({500, 500}).object); };
  canvas->Get<Canvas>()->SetMode(Canvas::Mode::World, camera);
  camera->object->SetPosition({500, 500, -100});
  EXPECT_TRUE(isHit());
  camera->cullingMask = {};
  EXPECT_FALSE(isHit()) << "on a layer that the camera doesn't see";
  camera->cullingMask = LayerMask::All();
  camera->object->SetPosition({500, 500, 100});
  EXPECT_FALSE(isHit()) << "behind the camera";

  canvas->Get<Canvas>()->SetMode(Canvas::Mode::Camera, camera);
  EXPECT_TRUE(isHit());
  camera->target = MakeAsset<RenderTexture>(TextureDescription{{1000, 1000}});
  EXPECT_FALSE(isHit()) << "drawn into a texture";
}

TEST_F(PointerTest, ATriggerHandsOnAPressAndItsDrag) {
  const Ref<EventTrigger> trigger = Find("Cover")->Add<EventTrigger>();
  const Ref<Ear> ear = Find<Ear>("Key");
  // The trigger sits on Cover but calls the Ear of Key, which no finger touches, so the words
  // below all came through it.
  trigger->onPointerDown.Add(ear.Get(), &Ear::OnPointerDown);
  trigger->onPointerUp.Add(ear.Get(), &Ear::OnPointerUp);
  trigger->onBeginDrag.Add(ear.Get(), &Ear::OnBeginDrag);
  trigger->onDrag.Add(ear.Get(), &Ear::OnDrag);
  trigger->onEndDrag.Add(ear.Get(), &Ear::OnEndDrag);
  Find("Cover")->SetActive(true);
  Play("drag 0.1,0.1 0.2,0.2");
  EXPECT_EQ(Heard("Key"), "down0 begin drag up end@Cover");
}

TEST_F(PointerTest, ASpritesAlphaCanBeAskedWithoutAPicture) {
  AddAsset("LowerHalf.svg",
           R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 10 10"><rect y="5" width="10" height="5"/></svg>)");
  // The border keeps the lowest 7 of the picture's 10 rows at their own size, and 5 of those are
  // opaque. So 3 above the lower edge at -500 is opaque and 100 above it is clear; stretched
  // evenly, the opaque half would reach up to 0.
  AddAsset("Sliced.sprite", R"({"picture": "@LowerHalf.svg", "border": [0, 0, 0, 7]})");
  Show(R"({"name": "Shaped", "components": {"SpriteImage": {"sprite": "@Sliced.sprite"}}})");
  const Ref<SpriteImage> image = Find<SpriteImage>("Shaped");
  EXPECT_EQ(image->SpriteAlphaAt({0, -497}), 1);
  EXPECT_EQ(image->SpriteAlphaAt({0, -400}), 0);

  Image sheet = Image::Filled({4, 1}, {0, 0, 0, 0});
  sheet.At(3, 0).a = 255;
  // The sprite takes columns 2 and 3 of the sheet, and just column 3 is opaque: left of the centre
  // is clear, right of it opaque, and 510 lies outside the image.
  image->SetSprite(MakeAsset<Sprite>(MakeAsset<Texture>(sheet), Rect{2, 0, 2, 1}));
  EXPECT_EQ(image->SpriteAlphaAt({-10, 0}), 0);
  EXPECT_EQ(image->SpriteAlphaAt({10, 0}), 1);
  EXPECT_EQ(image->SpriteAlphaAt({510, 0}), 0);
}

using ScriptedTapTest = SquareScreenTest;

TEST_F(ScriptedTapTest, ATapReachesATargetWhoseTweenBeginsUnderTheFinger) {
  for (int frames = 0; frames < 8; ++frames) {
    // The delay grows by a frame each round, so the tween starts at a different moment of the tap.
    // It carries the 50 wide key off by 300 in 0.01 seconds, clear of the finger.
    Show(fmt::format(
        R"({{"name": "Key", "components": {{"RectTransform": {{"size": [50, 50]}}, "HitArea": {{}}, "Ear": {{}},
        "TweenPosition": {{"from": [0, 0], "to": [300, 0], "duration": 0.01, "delay": {}}}}}}})",
        frames * FrameSeconds));
    Play(R"(tap "Key")");
    EXPECT_THAT(Find<Ear>("Key")->heard, testing::HasSubstr("click")) << frames;
    Destroy(canvas);
    RunFrames();
  }
}

}  // namespace
}  // namespace Qel
