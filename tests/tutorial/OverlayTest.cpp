// The overlay, the step conditions and the progress, on the door of the real game.

#include "engine/object/Service.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "online/net/HomeRequest.h"
#include "online/net/INetworkDialogs.h"
#include "tests/game/GameTest.h"
#include "tutorial/StepConditions.h"
#include "tutorial/TutorialManager.h"
#include "tutorial/ui/UITutorial.h"
#include "tutorial/ui/UIVideoPlayer.h"
#include "ui/framework/manager/BlurHelper.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

// Never tries a request again.
class GivingUpDialogs : public Service<GivingUpDialogs>, public INetworkDialogs {
 public:
  // The answer no means that the request is not sent again, so a single dropped request stays
  // failed.
  Task<bool> RunNetworkDialog(NetworkDialogContent) override { co_return false; }
  Task<> RunUpdateDialog() override { return {}; }
  void SetNetworkLoading(bool) override {}
};

class OverlayTest : public GameTest {
 protected:
  OverlayTest() { LaunchAs("Joe"); }

  template <class T>
  T Finish(Task<T> task) {
    // Frames must run for the task to get on, so a plain Result() would come too early. Use this
    // only for tasks that end without further input from the test.
    PlayUntil([&] { return task.IsDone(); });
    return task.Result();
  }

  // Lays the overlay over two buttons that count their clicks.
  void ShowOverlay() {
    // The buttons lie on the Common canvas and the overlay on System, so a touch has to get past
    // the overlay to reach them.
    const auto sheet = Instantiate(ParseTemplate(R"({"components": {"RectTransform": {}, "HitArea": {}}, "children": [
      {"name": "Left", "components": {"RectTransform": {"size": [200, 200], "position": [-300, 0]}, "HitArea": {}, "Button": {}}},
      {"name": "Right", "components": {"RectTransform": {"size": [200, 200], "position": [300, 0]}, "HitArea": {}, "Button": {}}}]})"),
                                   UIManager::Place(UI::Canvas::Common).parent);
    left = sheet->FindDeepChild("Left");
    right = sheet->FindDeepChild("Right");
    left->Get<Button>()->onClick.Add(listener.Get(), [this] { clicks += "L"; });
    right->Get<Button>()->onClick.Add(listener.Get(), [this] { clicks += "R"; });
    overlay = Finish(UIManager::I()->Register<UITutorial>(UI::Canvas::System, "UI/System/UITutorial", listener.Get()));
    RunFrames();
  }

  // Returns which of them were clicked.
  std::string TapBoth() {
    // The taps lie 0.28 of the width to either side of the middle, as the buttons lie 300 units to
    // either side. Moving the buttons means changing these numbers too.
    Play("tap 0.22,0.5; wait 1; tap 0.78,0.5; wait 1");
    // Emptying the record lets each call report its own taps alone.
    return std::exchange(clicks, "");
  }

  Task<> Condition(StepCondition id, std::string objectName = "") {
    // The overlay is handed over as it is now, so ShowOverlay must have run before.
    return WaitForClearStep({.checkMoveToNextStepMethodId = id, .objectName = std::move(objectName)}, overlay);
  }

  Ref<UITutorial> overlay;
  Ref<SceneObject> left;
  Ref<SceneObject> right;
  std::string clicks;
};

TEST_F(OverlayTest, NoTouchPassesTheBlockerButOneOnAnExclusiveTarget) {
  ShowOverlay();
  EXPECT_EQ(TapBoth(), "LR");
  overlay->BlockTouch(true);
  EXPECT_EQ(TapBoth(), "");
  overlay->SetTarget(left, {.isExclusiveInput = true, .isFocus = true, .showsHand = true});
  // An exclusive target gets nothing through while the blocker is on: the blocker comes first.
  EXPECT_EQ(TapBoth(), "");
  overlay->BlockTouch(false);
  const Task<> click = Condition(StepCondition::TargetClick);
  // Frames alone must not fulfil the condition. Only the click on the target does.
  RunFrames(3);
  EXPECT_FALSE(click.IsDone());
  EXPECT_EQ(TapBoth(), "L");
  EXPECT_TRUE(click.IsDone());
  // Exclusive input without a target lets nothing through at all.
  overlay->SetTarget(nullptr, {.isExclusiveInput = true});
  EXPECT_EQ(TapBoth(), "");

  overlay->Release();
  const Task<> tap = Condition(StepCondition::TapScreen);
  // The left tap comes first and is used up by the condition. With that fulfilled, the right tap
  // reaches its button, which leaves "R".
  EXPECT_EQ(TapBoth(), "R") << "the tap that ends a message goes no further";
  EXPECT_TRUE(tap.IsDone());
}

TEST_F(OverlayTest, ConditionsWaitForTheirObjectsButNotForWhatCantHappen) {
  ShowOverlay();
  const Task<> exists = Condition(StepCondition::ExistObject, "Newcomer");
  RunFrames(2);
  EXPECT_FALSE(exists.IsDone());
  const auto newcomer = SceneObject::Create("Newcomer");
  // The object exists by now, so this condition has something to wait for, unlike the one with a
  // missing object below.
  const Task<> disabled = Condition(StepCondition::DisableObject, "Newcomer");
  RunFrames(2);
  EXPECT_TRUE(exists.IsDone());
  EXPECT_FALSE(disabled.IsDone());
  newcomer->SetActive(false);
  // Off and on again between two frames still counts, so a condition that looked at the state once
  // a frame would miss it.
  newcomer->SetActive(true);
  RunFrames(2);
  EXPECT_TRUE(disabled.IsDone());

  using enum StepCondition;
  // With no such object and no fade running, these have nothing to wait for. They are done at
  // once, before a single frame, or a lesson would hang on them.
  for (const StepCondition id : {None, DisableObject, ClosedUI, Fading, TargetClick}) {
    EXPECT_TRUE(Condition(id, "Missing").IsDone()) << int(id);
  }
  // An id without a condition raises an error when the result is read and does not pass as
  // fulfilled.
  EXPECT_THROW(Condition(StepCondition(2)).Result(), std::runtime_error);
  EXPECT_THROW(CheckSkipTutorial({.checkSkipTutorialMethodId = 99}).Result(), std::runtime_error);
  EXPECT_FALSE(CheckSkipTutorial({}).Result());
  EXPECT_TRUE(CheckSkipTutorial({.checkSkipTutorialMethodId = 5}).Result());

  // The fade is given no time here. It is still running after 0.9 seconds and over after 1.1, so
  // the default lies between the two.
  const Task<> fade = overlay->DoFade(LectureType::FadeOut);
  const Task<> faded = Condition(Fading);
  RunFor(0.9);
  EXPECT_FALSE(faded.IsDone());
  RunFor(0.2);
  EXPECT_TRUE(faded.IsDone());
  // A time of 0 finishes within the call, without a frame, and switches the Fade object off.
  EXPECT_TRUE(overlay->DoFade(LectureType::FadeIn, 0).IsDone());
  EXPECT_FALSE(overlay->object->FindDeepChild("Fade")->IsActive());
}

TEST_F(OverlayTest, TheHandShowsADragAgainAndAgain) {
  ShowOverlay();
  const auto hand = overlay->object->FindDeepChild("Hand");
  const auto isOn = [&](Ref<SceneObject> button) {
    // The hand's own origin is the point that counts, not its whole picture.
    return button->Get<RectTransform>()->ContainsScreenPoint(hand->Get<RectTransform>()->LocalToScreen({}));
  };
  overlay->SetTarget(left, {.showsHand = true});
  overlay->SetTargetDragging(false, left->Get<RectTransform>(), right->Get<RectTransform>());
  // One round is the way to the right button, the picture going out, and the picture back on the
  // left one. The third wait proves that the round starts anew.
  RunUntil([&] { return isOn(right); }, 1);
  RunUntil([&] { return !hand->FindDeepChild("Picture")->IsActive(); }, 1);
  RunUntil([&] { return isOn(left) && hand->FindDeepChild("Picture")->IsActive(); }, 1);
  // A long press puts the hand away altogether, not just its picture.
  overlay->SetTargetLongPress(true);
  EXPECT_FALSE(hand->IsActive());
}

TEST_F(OverlayTest, AVideoPlaysUntilItsMessageClosesAndABadOneIsLeftOut) {
  ShowOverlay();
  const auto media = overlay->object->FindDeepChild("Media");
  const auto video = media->Get<UIVideoPlayer>();
  // One address lacks the base URL, the other names a film that does not exist. Both must leave
  // the message readable and the media area switched off.
  for (const char* address : {"movie.mp4", "${BASE_URL}movie/missing.mp4"}) {
    Finish(overlay->ShowMessage({.text = "Look", .videoPath = address}));
    EXPECT_TRUE(video->IsError()) << address;
    EXPECT_FALSE(media->IsActive());
    EXPECT_THAT(ShownText(), testing::HasSubstr("Look"));
  }
  Finish(overlay->ShowMessage({.text = "Look", .showBg = true, .videoPath = "${BASE_URL}movie/opening.mp4"}));
  EXPECT_TRUE(video->IsPrepare());
  EXPECT_TRUE(media->IsActive());
  Finish(overlay->HideMessage());
  EXPECT_FALSE(video->IsPlayingVideo());
  // Closing the message stops the film and lets go of its texture, while the shade stays on.
  EXPECT_FALSE(media->Get<RawImage>()->GetTexture());
  EXPECT_TRUE(overlay->object->FindDeepChild("Shade")->IsActive());
}

TEST_F(OverlayTest, AModalWindowShowsAPictureAndAVideoThatCanBeSkipped) {
  // Builds the window from the overlay's own prefab, adding the modal parts at the root and a skip
  // button below Media. The "." makes the root its own blur helper.
  const auto instance = Instantiate(ParseTemplate(R"({"template": "@UI/System/UITutorial.prefab",
    "components": {"BlurHelper": {}, "UITutorialWindow": {"canvas": "Modal", "blurHelper": "."}},
    "children": [{"at": "**/Media", "components": {"UIVideoPlayer": {"skipButton": "**/SkipVideo"}},
                  "children": [{"name": "SkipVideo", "components": {"RectTransform": {}, "Button": {}}}]}]})"),
                                    UIManager::Place(UI::Canvas::Modal).parent);
  overlay = instance->Get<UITutorial>();
  const auto countModals = [] { return UIManager::I()->GetActiveModalLayer(UI::Canvas::Modal).size(); };
  // Counted before the first message, since it is the message that brings the window in among the
  // modals.
  const size_t modalsBefore = countModals();
  const auto media = instance->FindDeepChild("Media");
  Finish(overlay->ShowMessage({.text = "Look", .imagePath = "${BASE_URL}welcome/page1.png"}));
  ASSERT_TRUE(media->IsActive());
  const Vec2 area = media->Get<RectTransform>()->Size();
  const Vec2 picture(media->Get<RawImage>()->GetTexture()->Size());
  // Compares height to width, so the area may have any size as long as the picture is not
  // distorted.
  EXPECT_NEAR(area.y / area.x, picture.y / picture.x, 0.01f);
  EXPECT_EQ(countModals(), 1u);
  EXPECT_TRUE(instance->Get<BlurHelper>()->IsBlurOn());

  const auto video = media->Get<UIVideoPlayer>();
  // The second showing proves that a film that was skipped can be played again.
  for (int showing = 0; showing < 2; ++showing) {
    Finish(overlay->ShowMessage({.text = "Look", .videoPath = "${BASE_URL}movie/opening.mp4"}));
    RunFrames(3);
    EXPECT_TRUE(video->IsPlayingVideo());
    instance->FindDeepChild("SkipVideo")->Get<Button>()->Click();
    EXPECT_FALSE(video->IsPlayingVideo());
  }
  Finish(overlay->Close());
  EXPECT_EQ(countModals(), modalsBefore);
  EXPECT_FALSE(instance->Get<BlurHelper>()->IsBlurOn());
}

TEST_F(OverlayTest, ALessonThatTheServerHasMissedCountsAndIsSentWithTheNext) {
  const auto tutorial = SceneObject::Create("Tutorial")->GetOrAdd<TutorialManager>();
  // With the usual dialogs the player could try again. These refuse, so the drop below is final
  // for this request.
  HomeRequest::I()->dialogs = GivingUpDialogs::I();
  server->Inject({.on = "setTutorial", .action = Fault::Drop{}});
  Finish(tutorial->SaveTutorialProgress({10}));
  EXPECT_TRUE(tutorial->IsClearedTutorial(10));
  // Lesson 10 counts here but not on the server, so this request has to carry it along with 20.
  Finish(tutorial->SaveTutorialProgress({20}));

  // In a replay, cleared lessons read as open, and what is saved is neither sent nor kept.
  tutorial->SetReplay(true);
  EXPECT_FALSE(tutorial->IsClearedTutorial(10));
  Finish(tutorial->SaveTutorialProgress({30}));
  tutorial->SetReplay(false);
  Finish(tutorial->SaveTutorialProgress({0, 20}));
  // The two requests are the dropped one and the one for lesson 20. The replay adds none, nor does
  // the save of 0 and 20, which holds nothing new.
  EXPECT_EQ(TimesSeen("setTutorial"), 2);

  // Loading afresh shows what the server holds: 10 and 20, but not the replayed 30.
  ASSERT_TRUE(Finish(tutorial->LoadTutorialProgress()));
  EXPECT_TRUE(tutorial->IsClearedTutorial(10) && tutorial->IsClearedTutorial(20));
  EXPECT_FALSE(tutorial->IsClearedTutorial(30));
}

}  // namespace
}  // namespace Qel
