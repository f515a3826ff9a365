/*
 * Exercises the UI manager that the screens fixture provides: who owns an instance of a prefab,
 * which canvas a modal layer lies on, who gets the back key, and how the mini game is opened.
 * Objects such as `first`, `second` and `listener` serve as owners, and destroying one has to end
 * what it holds. Many results show only after some frames, because destruction and loading are not
 * finished within the call, so the tests run frames or await a task before they look.
 */
#include "engine/app/Application.h"
#include "engine/ui/controls/Dropdown.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/dialogs/ModalWindow.h"
#include "ui/framework/manager/IDisposable.h"
#include "ui/framework/manager/IMiniGameWindow.h"
#include "ui/framework/manager/ModalLayer.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

using namespace testing;

struct DisposedPart : Component, IDisposable {
  void Dispose() override { ++disposals; }
  int disposals = 0;
};

struct TestMiniGame : Component, IMiniGameWindow {
  void Close() override {}
};

const Registered<DisposedPart, TestMiniGame> registered;

class ManagerTest : public ScreensTest {
 protected:
  ManagerTest() {
    // The part sits on an inactive child, so disposal has to search inactive objects as well.
    AddAsset("UI/Piece.prefab", R"({"children": [{"active": false, "components": {"DisposedPart": {}}}]})");
  }
  // Screens start on the home canvas, which is where they have to return when they are no longer
  // modal.
  Ref<SceneObject> NewScreen() { return SceneObject::Create("Screen", manager->GetCanvas(Home)->object); }

  Own<Object> first = MakeOwn<Object>();
  Own<Object> second = MakeOwn<Object>();
};

TEST(HomeUITest, PathsFollowTheNamesButForFour) {
  // The underscores are dropped and "UI" is put in front, so LOGIN_BONUS_1DAY becomes
  // UILOGINBONUS1DAY. UIPhone below is an exception with its own folder and spelling.
  EXPECT_EQ(HomeUIExt::Path(HomeUI::LOGIN_BONUS_1DAY), "UI/Home/UILOGINBONUS1DAY");
  EXPECT_EQ(HomeUIExt::Path(HomeUI{82}), "UI/Home/UITEXTONLYDIALOG");
  EXPECT_EQ(HomeUIExt::Path(HomeUI{40}), "UI/Home/Components/UIPhone");
}

TEST_F(ManagerTest, OverlappingRegistrationsShareOneInstanceUntilTheLastOwnerLetsGo) {
  // The first registration is not awaited, so the second one arrives while the first may still be
  // loading. Both must end with the same instance.
  const auto one = manager->Register(Home, "UI/Piece", first.Get());
  const Ref<SceneObject> piece = Await(manager->Register(Home, "UI/Piece", second.Get()));
  EXPECT_EQ(one.Result(), piece);
  // A null owner finds the instance whoever holds it, but a given owner finds it only if it is
  // registered itself.
  EXPECT_EQ(manager->Find("UI/Piece", nullptr), piece);
  EXPECT_FALSE(manager->Find("UI/Piece", listener.Get()));

  // The result tells that the path is registered, not that this owner had a share: `listener` has
  // none, and both real owners keep theirs. The instance goes with `second`, after which the path
  // is unknown and the result is false.
  EXPECT_TRUE(manager->Unregister("UI/Piece", listener.Get()));
  EXPECT_EQ(manager->Unregister(first.Get()), 1);
  EXPECT_FALSE(piece->IsPendingDestroy());
  EXPECT_TRUE(manager->Unregister("UI/Piece", second.Get()));
  EXPECT_TRUE(piece->IsPendingDestroy());
  EXPECT_FALSE(manager->Unregister("UI/Piece", second.Get()));
}

TEST_F(ManagerTest, ASharedInstanceThatWasDestroyedIsMadeAgain) {
  Destroy(Await(manager->Register(Home, "UI/Piece", first.Get())));
  const Ref<SceneObject> again = Await(manager->Register(Home, "UI/Piece", second.Get()));
  RunFrames(2);
  EXPECT_TRUE(again);
  // A prefab that does not exist gives null here and no exception. The synchronous Add below also
  // gives null, even though the path has been registered before.
  EXPECT_FALSE(Await(manager->Register(Home, "UI/Nothing", first.Get())));
  EXPECT_FALSE(manager->Add(Home, "UI/Piece", first.Get())) << "it was not preloaded";
}

TEST_F(ManagerTest, WhatAStateOwnsGoesWithItsExitAndIsDisposed) {
  const Ref<StateAtHome> state = GameManager::I()->Enter<StateAtHome>();
  const Ref<SceneObject> shared = Await(manager->Register(Home, "UI/Piece", state));
  const Ref<SceneObject> own = Await(manager->AddAsync(Home, "UI/Piece", state));
  // The three instances differ in how they are held: registered for the state, added for the
  // state, and added for nobody. The last must outlive the state.
  const Ref<SceneObject> nobodys = Await(manager->AddAsync(Home, "UI/Piece", nullptr));
  const Ref<DisposedPart> part = own->GetInChildren<DisposedPart>(Inactive::Include);
  state->SwitchToNone();
  // Disposal happens within the exit itself, while the object still exists. The objects are gone
  // only after the frames that follow.
  EXPECT_EQ(part->disposals, 1);
  RunFrames(2);
  EXPECT_FALSE(shared);
  EXPECT_FALSE(own);
  EXPECT_TRUE(nobodys);
}

TEST_F(ManagerTest, AnOwnerThatGoesDuringTheLoadGetsNothing) {
  const auto adding = manager->AddAsync(Home, "UI/Piece", first.Get());
  // The owner is destroyed before the load has ended, so the awaiting side gets Cancelled and no
  // child may appear on the canvas.
  first.Reset();
  EXPECT_THROW(Await(adding), Cancelled);
  EXPECT_EQ(manager->GetCanvas(Home)->object->ChildCount(), 0u);
}

TEST_F(ManagerTest, OnlyTheHighestModalLayerLiesOnTheModalCanvasAndAReopenedOneIsTheHighest) {
  const Ref<SceneObject> lower = NewScreen(), middle = NewScreen(), upper = NewScreen();
  for (const auto& screen : {lower, middle, upper}) manager->SetExclusiveModal(*screen, true);
  // Layers made modal later lie higher. The highest is on the modal canvas and the ones below it
  // wait on the common canvas.
  EXPECT_TRUE(LiesOn(lower, Common) && LiesOn(middle, Common) && LiesOn(upper, Modal));
  EXPECT_FALSE(manager->ShouldTurnOffModalBlur(*upper));

  EXPECT_FALSE(manager->ResetExclusiveModal(*lower));
  EXPECT_TRUE(LiesOn(lower, Home) && LiesOn(upper, Modal));
  // Made modal again, `lower` now counts as the newest. It pushes `upper` down to the common
  // canvas, where `upper` must still lie above `middle`.
  manager->SetExclusiveModal(*lower, true);
  EXPECT_TRUE(LiesOn(lower, Modal) && LiesOn(upper, Common));
  EXPECT_LT(middle->SiblingIndex(), upper->SiblingIndex());

  // With its blur off, `upper` becomes the highest layer once `lower` is reset, so the reset
  // reports true. The earlier reset reported false, since `upper` still wanted its blur then.
  upper->Get<ModalLayer>()->blurEnable = false;
  EXPECT_TRUE(manager->ResetExclusiveModal(*lower));
  // No reset is called for the destroyed layer. The manager has to notice its end and lift
  // `middle` by itself.
  Destroy(upper);
  RunFrames(2);
  EXPECT_TRUE(LiesOn(middle, Modal));
  EXPECT_TRUE(manager->ShouldTurnOffModalBlur(*middle));
}

TEST_F(ManagerTest, LayersOfOneAuthoredNumberLieByTheirOrder) {
  const Ref<SceneObject> above = NewScreen(), below = NewScreen();
  // The higher order is registered first, so the result cannot come from the order of the calls.
  // Layers that share number 5 lie on the modal canvas together.
  for (const auto& [screen, order] : {std::pair(above, 2), std::pair(below, 1)}) {
    screen->Add<ModalLayer>()->layerNo = 5;
    screen->Get<ModalLayer>()->orderNo = order;
    manager->SetExclusiveModal(*screen, true);
  }
  EXPECT_TRUE(LiesOn(above, Modal) && LiesOn(below, Modal));
  EXPECT_GT(above->SiblingIndex(), below->SiblingIndex());
}

TEST_F(ManagerTest, AFooterStaysBesideItsMenusAndNeverKeepsTheBlur) {
  const auto add = [&](std::string_view layer) {
    // Doubled braces are literal ones for fmt, and the single pair takes the layer's JSON.
    return Instantiate(ParseTemplate(fmt::format(R"({{"components": {{"ModalLayer": {}}}}})", layer)),
                       manager->GetCanvas(Modal)->object);
  };
  const Ref<SceneObject> footer = add(R"({"layerNo": 0, "orderNo": 1, "blurEnable": false})");
  const Ref<SceneObject> menu = add(R"({"layerNo": 0})");
  for (const auto& screen : {footer, menu}) manager->SetExclusiveModal(*screen, true);
  EXPECT_TRUE(LiesOn(footer, Modal) && LiesOn(menu, Modal) && footer->SiblingIndex() > menu->SiblingIndex());
  // A dialog without an authored number goes above both, and they move down and come back
  // together. With the dialog gone, `menu` is the last layer that wants the blur, as the footer
  // has switched its own off.
  const Ref<SceneObject> dialog = NewScreen();
  manager->SetExclusiveModal(*dialog, true);
  EXPECT_TRUE(LiesOn(footer, Common) && LiesOn(menu, Common));
  manager->ResetExclusiveModal(*dialog);
  EXPECT_TRUE(LiesOn(footer, Modal) && manager->ShouldTurnOffModalBlur(*menu));
}

TEST_F(ManagerTest, AModalWindowClosesBackwardsAndGoesWithTheScreenThatItCameFrom) {
  const Ref<SceneObject> screen = NewScreen();
  const Ref<SceneObject> object = Instantiate(ParseTemplate(R"({"active": false, "components": {
    "PlayableDirector": {}, "PlayableDirectorController": {},
    "ModalWindow": {"animationType": "PlayableDirector", "useInverseAsClose": true, "openTimeline": {"tracks": [
      {"type": "AnimationTrack", "name": "Animation Track",
       "clips": [{"clip": {"tracks": {".": {"scale": [[0, 0], [1, 1]]}}}}]}]}}}})"),
                                              screen);
  const Ref<ModalWindow> window = object->Get<ModalWindow>();
  // Open does not wait for the animation, so its task is done at once. The clip scales from 0 to 1
  // within a second, hence the 1.1 seconds.
  EXPECT_TRUE(window->Open().IsDone());
  EXPECT_TRUE(LiesOn(object, Modal));
  RunFor(1.1);
  const Task<> closing = window->Close();
  RunFor(0.25);
  // After a quarter of a second of playing backwards the scale has fallen from 1 to about 0.75.
  EXPECT_NEAR(object->LocalScale().x, 0.75f, 0.05f);
  Await(closing);
  EXPECT_TRUE(object->Parent() == screen && !object->IsActiveSelf());

  // The open window lies on the modal canvas and no longer under its screen, yet it has to go when
  // that screen is destroyed.
  Await(window->Open());
  Destroy(screen);
  RunFrames(3);
  EXPECT_FALSE(object);
}

TEST_F(ManagerTest, TheBackKeyGoesToTheLastHandlerUnlessAGuardIsUp) {
  std::string pressed;
  const auto add = [&](char name) {
    const Ref<BackKeyHandler> handler = NewScreen()->Add<BackKeyHandler>();
    handler->PressBackKeyAction.Add(listener.Get(), [&pressed, name] { pressed += name; });
    return handler;
  };
  const Ref<BackKeyHandler> a = add('a'), b = add('b');
  // Registering `a` again must not move it past `b`, so both presses go to `b` and give "bb".
  manager->RegisterBackKeyHandler(a);
  Play("key Escape; key Escape");
  manager->SetGuardBackKey(first.Get(), true);
  manager->SetGuardBackKey(second.Get(), true);
  // Guards are counted by owner: lifting the one of `second` leaves that of `first`, and the next
  // press is lost.
  manager->SetGuardBackKey(second.Get(), false);
  Play("key Escape");
  // The guard of a destroyed owner lapses. The tutorial guard still stops this press, and with
  // that down and `b` disabled the last press reaches `a`, which makes "bba".
  first.Reset();
  manager->isTutorialGuardBackKey = true;
  Play("key Escape");
  manager->isTutorialGuardBackKey = false;
  b->SetEnabled(false);
  Play("key Escape");
  EXPECT_EQ(pressed, "bba");
}

TEST_F(ManagerTest, TheBackKeyClosesAnOpenDropDownFirst) {
  int presses = 0;
  NewScreen()->Add<BackKeyHandler>()->PressBackKeyAction.Add(listener.Get(), [&] { ++presses; });
  const Ref<Dropdown> dropdown =
      Instantiate(BuiltinAssets::I()->LoadNow<Template>("UI/Kit/Dropdown.prefab"), manager->GetCanvas(Home)->object)
          ->Get<Dropdown>();
  dropdown->SetOptions({"new", "old"});
  // The first press closes the list of options and must not reach the handler. The second one
  // does.
  Play(R"(tap "Dropdown"; await "old"; key Escape; gone "Rows")");
  EXPECT_EQ(presses, 0);
  Play("key Escape");
  EXPECT_EQ(presses, 1);
}

TEST_F(ManagerTest, OnlyAtHomeTheBackKeyAsksWhetherToQuit) {
  // Outside the home state the key asks nothing.
  Play("key Escape; wait 1");
  EXPECT_FALSE(FindObjectOfType<Presenter>());
  const Ref<StateAtHome> home = GameManager::I()->Enter<StateAtHome>();
  manager->uiTransitionFade->Begin({.time = 0});
  Play("key Escape; wait 0.5");
  EXPECT_FALSE(FindObjectOfType<Presenter>()) << "behind the cover";
  manager->uiTransitionFade->End(0);
  Play(R"(key Escape; key Escape; key Escape; await "アプリケーションを終了しますか？"; wait 0.5)");
  EXPECT_EQ(FindObjectsOfType<Presenter>().size(), 1u) << "however often it is pressed while that loads";
  // The second press comes while the question is closing or closed. It must neither quit nor leave
  // a new question open.
  Play("key Escape; wait 0.4; key Escape; wait 0.5");
  EXPECT_FALSE(FindObjectOfType<Presenter>()) << "pressed twice, the key only closes the question";
  EXPECT_FALSE(Application::I()->IsQuitting());
  Play(R"(key Escape; tap "終了"; gone "Window")");
  EXPECT_TRUE(Application::I()->IsQuitting());
  // Leaving the home state has to take an open question with it.
  Play(R"(key Escape; await "終了")");
  home->SwitchToNone();
  Play(R"(gone "Window")");
}

TEST_F(ManagerTest, TheMiniGameOpensOnceAndBearsAMissingTemplateAndAnEarlyClose) {
  std::string opened;
  const auto open = [&](char name) { manager->OpenMiniGame([&opened, name](IMiniGameWindow&) { opened += name; }); };
  // A template that cannot be read must leave errors and no call of the callback, and must not
  // block later openings.
  AddAsset("UI/System/UIMiniGame.prefab", "broken");
  open('a');
  RunFor(0.5);
  EXPECT_THAT(TakeErrors(), Not(IsEmpty()));

  AddAsset("UI/System/UIMiniGame.prefab", R"({"components": {"TestMiniGame": {}}})");
  open('b');
  // The close comes while the template is still loading, so nothing may appear and 'b' is not
  // reported.
  manager->CloseMiniGame();
  RunFor(0.5);
  EXPECT_FALSE(FindObjectOfType<TestMiniGame>());
  open('c');
  // No frame runs between the opening and this check, so the mini game has to be there at once.
  EXPECT_TRUE(manager->FindMiniGame());
  EXPECT_EQ(opened, "c");
}

}  // namespace

}  // namespace Qel
