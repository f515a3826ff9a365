/*
 * Covers start-up, the windows that cover or block the screen, and widgets that depend on time,
 * canvases or the screen's shape. Tests on the bare engine fixture run the UI manager's set-up
 * themselves, while those on WindowsTest begin with everything booted and uncovered. Blocking is
 * judged by a raycast at one point, and timing by running just short of a limit and then just past
 * it, so the durations in a test belong together.
 */
#include "core/helpers/UIEx.h"
#include "engine/app/Screen.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/dialogs/NetworkLoading.h"
#include "ui/framework/screens/AnimatorEventHelper.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UITipsWindow.h"
#include "ui/framework/system/UITransitionFade.h"
#include "ui/framework/widgets/LongPressButton.h"
#include "ui/framework/widgets/SpriteHolder.h"
#include "ui/framework/widgets/UIFollower.h"
#include "ui/framework/widgets/UIInput.h"
#include "ui/framework/widgets/WorldSpaceCanvasScaler.h"

namespace Qel {
namespace {

using namespace testing;

class WindowsTest : public ScreensTest {
 protected:
  // One point stands for the whole screen: whatever the raycast finds at (100, 100) counts as a
  // block, so a test that uses this must keep its own objects away from there.
  static bool IsBlocked() { return bool(Canvas::Raycast({100, 100}).object); }
  Ref<SceneObject> Place(std::string_view json, UI::Canvas canvas) {
    return Instantiate(ParseTemplate(json), manager->GetCanvas(canvas)->object);
  }
};

using StartUpTest = EngineTest;

TEST_F(StartUpTest, TheScreenIsCoveredWithinTheSetUp) {
  Instantiate(BuiltinAssets::I()->LoadNow<Template>("System/Managers/UIManager.prefab"));
  // No frame runs between this call and the checks, so the cover must be fully opaque and the
  // loading screen on before Setup returns.
  UIManager::I()->Setup();
  ASSERT_TRUE(UIManager::I()->IsReady());
  EXPECT_EQ(UIManager::I()->uiTransitionFade->Alpha(), 1);
  EXPECT_TRUE(UIManager::I()->uiLoading->IsLoading());
}

TEST_F(StartUpTest, TheStateForLayingOutOpensEveryViewAndUncovers) {
  Scenes::I()->Load(*ParseTemplate(ScreensScene), SceneMode::Additive);
  const auto screen =
      Instantiate(ParseTemplate(R"({"template": "@UI/Kit/Screen.prefab", "components": {"BaseView": {}}})"),
                  UIManager::I()->GetCanvas(UI::Canvas::Home)->object);
  // No game state opens this view; it has to reach OPENED by itself, with the fade gone and still
  // no state set.
  RunUntil([&] { return screen->Get<BaseView>()->State() == BaseView::ViewState::OPENED; });
  EXPECT_FALSE(UIManager::I()->uiTransitionFade->IsOpen() || GameManager::I()->currentGameState);
}

TEST_F(StartUpTest, AWindowThatIsMissingIsNamedInTheLog) {
  // An empty object takes the place of the loading window's template, so Setup finds no window in
  // it. The manager must then stay unready, and exactly one error must name the path.
  AddAsset("UI/System/UILoading.prefab", "{}");
  Instantiate(BuiltinAssets::I()->LoadNow<Template>("System/Managers/UIManager.prefab"));
  UIManager::I()->Setup();
  EXPECT_FALSE(UIManager::I()->IsReady());
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("UI/System/UILoading")));
}

TEST_F(WindowsTest, AQuickUncoveringWinsOverASlowCovering) {
  const Ref<UITransitionFade> fade = manager->uiTransitionFade;
  const Task<> covering = fade->BeginAsync({.time = 2});
  RunFor(1);
  EXPECT_TRUE(IsBlocked() && fade->IsPlay());
  bool wasOpenAtTheEnd = true;
  // The covering is halfway through its two seconds, so its alpha is about 0.5. Uncovering must go
  // on from there and not jump to full cover first, which the next check reads before another
  // frame runs.
  fade->End(0.1f, [&] { wasOpenAtTheEnd = fade->IsOpen(); });
  EXPECT_NEAR(fade->Alpha(), 0.5f, 0.05f);
  // Three seconds after the start, the slow covering would long have ended. It must not come back
  // and close the screen, and its task must finish without failing although it was overtaken.
  RunFor(2);
  EXPECT_TRUE(covering.IsDone() && !covering.HasFailed());
  EXPECT_TRUE(fade->Alpha() == 0 && !wasOpenAtTheEnd && !IsBlocked() && !manager->uiLoading->IsLoading());
}

TEST_F(WindowsTest, TheLoadingScreenBlocksWhileEitherReasonHoldsAndShowsItsGaugeLate) {
  const Ref<UILoading> loading = manager->uiLoading;
  loading->OpenNetworkLoading();
  loading->OpenMasterDataLoading();
  // Each reason is held on its own: closing the network one leaves the master data one, and the
  // screen stays blocked until that is closed too.
  loading->CloseNetworkLoading();
  EXPECT_TRUE(IsBlocked());
  loading->CloseMasterDataLoading();
  EXPECT_FALSE(IsBlocked());

  loading->Open(2);
  loading->SetBytes(1234, 5678);
  // The gauge is due two seconds after opening. It is still hidden at 1.9, and the short patience
  // of the next script makes it appear within the 0.2 seconds after that.
  RunFor(1.9);
  EXPECT_FALSE(loading->object->FindDeepChild("Gauge")->IsActive());
  Play(R"(patience 0.2; await "1,234 / 5,678 Byte")");
  loading->ShowMasterDataProgress(9, 10);
  // Once the master data loading is closed, its 9 of 10 no longer counts and the bytes are shown
  // again: 1234 of 5678 is 21.7 percent, which is cut to 21 and not rounded up.
  loading->CloseMasterDataLoading();
  Play(R"(await "21%")");
}

TEST_F(WindowsTest, ANewTipClosesTheOldOneFirstAndACloseMeanwhileWins) {
  const Ref<UITipsWindow> tips = manager->uiTipsWindow;
  Await(tips->Open("first", 7));
  EXPECT_EQ(tips->object->FindDeepChild("Face")->Get<SpriteImage>()->GetSprite()->Name(), "MascotCool");
  // The first tip is still open, so the window goes into REOPEN to close it before showing the new
  // one.
  const Task<> second = tips->Open("second", 1);
  EXPECT_EQ(tips->State(), UITipsWindow::ViewState::REOPEN);
  // The close arrives during that change and must win: the second tip's task still ends, but the
  // window stays closed and does not open late.
  manager->CloseTips();
  Await(second);
  RunFor(1);
  EXPECT_EQ(tips->State(), UITipsWindow::ViewState::CLOSED);
  Play(R"(gone "TIPS")");
}

TEST_F(WindowsTest, TheSpinnerWaitsUnlessItWasJustHidden) {
  const auto loading =
      Await(UIManagerExtension::Add<NetworkLoadingPresenter>(System, HomeUI::MASTERDATA_LOADING, nullptr));
  // Hides the loading for `pause` seconds, shows it for `seconds` and tells whether the spinner
  // turns. Each call starts from the state that the one before left, so their order matters.
  const auto turnsAfter = [&](double pause, double seconds) {
    loading->Hide();
    RunFor(pause);
    loading->Show();
    RunFor(seconds);
    return loading->View()->spinner->IsActive();
  };
  // Together the four calls fence in the limits: after a longer pause the spinner comes somewhere
  // between 0.4 and 0.55 seconds, while after a pause of 0.05 it turns at once. A pause of 0.15
  // already counts as long.
  EXPECT_FALSE(turnsAfter(0.2, 0.3));
  EXPECT_FALSE(turnsAfter(0.15, 0.4));
  EXPECT_TRUE(turnsAfter(0.05, 0));
  EXPECT_TRUE(turnsAfter(0.2, 0.55));
}

TEST_F(WindowsTest, TouchesAreBlockedUntilTheLastLockEndsOrRunsOut) {
  const Ref<UIInput> input = SceneObject::Create("Input")->Add<UIInput>();
  Await(input->Setup());
  // This lock has no time limit and ends only by UnLock. The two after it share an owner but run
  // out separately: at two seconds the one of 1 is over and the one of 3 still blocks, and at 3.1
  // nothing does.
  input->Lock(listener.Get());
  input->Lock(manager, 1);
  input->Lock(manager, 3);
  input->UnLock(listener.Get());
  RunFor(2);
  EXPECT_TRUE(IsBlocked());
  RunFor(1.1);
  EXPECT_FALSE(IsBlocked());
}

TEST_F(WindowsTest, ALongPressBeginsOnceAndDoesNotSurviveBeingDisabled) {
  const auto button = Place(R"({"components": {"HitArea": {}, "LongPressButton": {}}})", Home)->Get<LongPressButton>();
  std::string heard;
  button->OnPressUp.Add(listener.Get(), [&] { heard += 'u'; });
  button->OnLongPressBegin.Add(listener.Get(), [&] { heard += 'B'; });
  button->OnLongPress.Add(listener.Get(), [&] { heard += '.'; });
  button->OnLongPressUp.Add(listener.Get(), [&] { heard += 'E'; });
  Play("tap 0.5,0.5; press 0.5,0.5 0.6");
  // The short tap gives only "u". The held press gives one "B", a run of dots, then "u" before
  // "E", so the ordinary release is told before the end of the long press.
  EXPECT_THAT(heard, MatchesRegex(R"(uB\.+uE)"));

  Play("down 0 0.5,0.5; wait 0.6");
  // The finger is still down, since the script has no "up". Switching the button off and on must
  // forget that press, or the dots would go on. `heard` is cleared afterwards, so whatever the
  // switching itself reports is not judged.
  button->SetEnabled(false);
  button->SetEnabled(true);
  heard.clear();
  RunFor(1);
  EXPECT_EQ(heard, "");
}

TEST_F(WindowsTest, FollowingAndChangingCanvasKeepThePlaceOnTheScreen) {
  const auto target = Place(R"({"components": {"RectTransform": {"anchor": "TopLeft", "size": [200, 100]}}})", Home);
  const auto follower = Place(R"({"components": {"RectTransform": {"size": [9, 9]}, "UIFollower": {}}})", System);
  const auto centerOf = [](Ref<SceneObject> object) { return RectTransform::Of(*object).ScreenBounds().Center(); };
  follower->Get<UIFollower>()->SetTarget(target->Get<RectTransform>());
  // The target's middle lies 100 units right of and 50 below the top left corner. At half a pixel
  // per unit that is 50 and 25 pixels, and 1080 less 25 gives 1055.
  EXPECT_NEAR(glm::distance(centerOf(follower), Vec2(50, 1055)), 0, 0.5);
  manager->ChangeCanvas(*target, Modal);
  EXPECT_NEAR(glm::distance(centerOf(target), Vec2(50, 1055)), 0, 0.5);
}

TEST_F(WindowsTest, AnAnimatorsStateIsAwaitedOrHeldAtTheScreensShape) {
  const auto object = Place(R"({"components": {"AnimatorEventHelper": {}, "Animator": {"controller": {"layers": [
    {"states": [{"name": "Grow", "clip": {"name": "Grow", "tracks": {".": {"scale": [[0, 0], [2, 1]]}}}}]}]}}},
    "children": [{"name": "Fit", "active": false, "components": {
      "StretchByAspectRatio": {"scaleStretchTargets": ["Fit"], "setFrameAnimators": ["."]}}}]})",
                            Home);
  const Task<> playing = object->Get<AnimatorEventHelper>()->PlayAsAsync("Grow");
  // The clip runs for two seconds, so the task must be open at 1.9 and done at 2.1.
  RunFor(1.9);
  EXPECT_FALSE(playing.IsDone());
  RunFor(0.2);
  EXPECT_TRUE(playing.IsDone());

  // Fit was inactive until now, so it did not disturb the playing clip. The screen's width over
  // its height is 540 / 1080 = 0.5, which becomes Fit's x scale and also holds the parent's
  // animator halfway through its clip, where the scale is 0.5.
  object->FindChild("Fit")->SetActive(true);
  RunFrames(1);
  EXPECT_EQ(object->FindChild("Fit")->LocalScale(), Vec3(0.5f, 1, 1));
  EXPECT_NEAR(object->LocalScale().x, 0.5f, 0.03f);
}

TEST_F(WindowsTest, ASpriteHolderIgnoresAnIndexThatItLacks) {
  const auto holder = Place(R"({"components": {"SpriteImage": {},
    "SpriteHolder": {"sprites": ["@UI/Kit/Icons/Coin.svg", "@UI/Kit/Icons/Gem.svg"]}}})",
                            Home)
                          ->Get<SpriteHolder>();
  // With two sprites only 0 and 1 are valid. After 1 is taken, -1 and 2 must change neither the
  // index nor the picture.
  for (const int index : {1, -1, 2}) holder->SetSpriteIndex(index);
  EXPECT_EQ(holder->SpriteIndex(), 1);
  EXPECT_EQ(holder->object->Get<SpriteImage>()->GetSprite()->Name(), "Gem");
}

TEST_F(WindowsTest, ACanvasInTheWorldIsSizedInMetres) {
  const auto scaler = Instantiate(ParseTemplate(R"({"components": {"RectTransform": {"size": [1, 1]},
    "WorldSpaceCanvasScaler": {}}})"))
                          ->Get<WorldSpaceCanvasScaler>();
  scaler->SetPixelPerUnit(128);
  scaler->SetSize({2, 1});
  // Two metres at 128 pixels each make 256, and one makes 128. Size still answers in metres.
  EXPECT_EQ(scaler->Rectangle().Size(), Vec2(256, 128));
  EXPECT_EQ(scaler->Size(), Vec2(2, 1));
  // Zero pixels per unit has no finite inverse, so the scale must not simply become one over this
  // value.
  scaler->SetPixelPerUnit(0);
  EXPECT_TRUE(std::isfinite(scaler->object->LocalScale().x));
}

using KitTest = EngineTest;

TEST_F(KitTest, EveryTemplateOfTheKitReadsWithoutComplaint) {
  for (const char* folder : {"UI/Kit/", "UI/System/", "UI/Home/"}) Await(BuiltinAssets::I()->Load(folder));
}

TEST_F(KitTest, NamedValuesAndDeepChangesReachTheTemplateAndMistakesTheLog) {
  AddAsset("Theme.json", R"({"base": "#ff0000", "line": {"color": "$base:00"}})");
  AddAsset("Base.prefab", R"({"children": [{"name": "A", "children": [{"name": "B", "children": [{"name": "C"}]}]}]})");
  // "$line" leads to the theme's object, whose "$base:00" takes the red and sets its alpha to
  // zero. "$100" is no name and stays plain text. "$nothing" and the path to D find nothing, so
  // each leaves one error, in this order.
  AddAsset("Made.prefab", R"({"names": "@Theme.json", "template": "@Base.prefab", "tag": "$100", "children": [
    {"at": "**/B/C", "tag": "$nothing", "components": {"Text": {"outline": "$line"}}}, {"at": "**/D"}]})");
  const AssetRef<Template> made = BuiltinAssets::I()->LoadNow<Template>("Made.prefab");
  EXPECT_EQ(made->Root().tag, "$100");
  EXPECT_EQ(made->Root().FindChild("A/B/C")->Get<Text>()->GetOutline()->color, Color::Hex(0xff0000, 0));
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("$nothing"), HasSubstr("**/D")));
}

TEST_F(WindowsTest, ASafeAreaRectsOffsetsTellTheInsets) {
  const Ref<SceneObject> panel = Place(R"({"components": {"SafeAreaRect": {}}})", UI::Canvas{});
  const RectTransform& rectangle = RectTransform::Of(*panel);
  // In pixels, the upright screen has 40 below and 1080 - 980 = 100 above its safe area. The wide
  // one has 20 below, 540 - 490 = 50 above and 90 at the left.
  const std::pair<Vec2Int, Rect> screens[] = {{{540, 1080}, {0, 40, 540, 940}}, {{1080, 540}, {90, 20, 990, 470}}};
  for (const auto& [size, safe] : screens) {
    Screen::I()->Reshape(size, safe);
    RunFrames(3);
    // The offsets are in canvas units but the insets in pixels, and this ratio changes with the
    // screen, so it is taken anew for each shape.
    const float unitsPerPixel = RectTransform::Of(*panel->Parent()).Size().y / static_cast<float>(size.y);
    EXPECT_NEAR(UIEx::GetBottom(rectangle), safe.y * unitsPerPixel, 0.1);
    EXPECT_NEAR(UIEx::GetTop(rectangle), (size.y - safe.Max().y) * unitsPerPixel, 0.1);
    EXPECT_NEAR(rectangle.ScreenBounds().x, safe.x, 0.1);
  }
}

}  // namespace

}  // namespace Qel
