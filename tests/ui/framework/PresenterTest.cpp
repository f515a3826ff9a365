/*
 * Takes screens through their whole life: made from a prefab, prepared, opened, answered, closed
 * and released. The small presenters below let a test choose how the preparation ends, and
 * Register writes a prefab for one of them and has the manager instantiate it with `listener` as
 * owner. After each step the tests compare the view's state with what the manager keeps beside it,
 * namely the blur and the guard of the back key, because these must not outlast the screen.
 */
#include "core/OpenViewCancelledException.h"
#include "engine/task/Awaiters.h"
#include "online/net/HomeResponseException.h"
#include "proto/enumeration.pb.h"
#include "tests/ui/framework/ScreensTest.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/AwaitPresenter.h"
#include "ui/framework/screens/UICloseAwaiter.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

using namespace testing;
using State = BaseView::ViewState;

// Its input is what its preparation throws.
template <class Base>
struct Throwing : Base {
  // Counted to show that a second run does not set the screen up again.
  void Setup() override { ++setups; }
  Task<> Prepare() override {
    // `this->` is needed because the base depends on the template argument, so a bare `input`
    // would not be looked up there. The co_return makes this a coroutine, so the exception arrives
    // through the task. A null input lets the preparation succeed.
    if (this->input) std::rethrow_exception(this->input);
    co_return;
  }
  int setups = 0;
};

struct PlainScreen : Throwing<BasePresenter<BaseView, std::exception_ptr>> {};

struct AskingScreen : Throwing<AwaitUnitPresenter<BaseView, std::exception_ptr, int>> {
  using AnsweringPresenter::CloseWith;
  using AnsweringPresenter::SetResult;
  // The answer -1 tells the back key apart from the answers that the tests give themselves.
  void OnPressBackKey() override { CloseWith(-1); }
};

struct SlowScreen : BasePresenter<BaseView> {
  // The delay leaves time to press a key before the screen has begun to open.
  Task<> Prepare() override { co_await Delay(0.3); }
};

const Registered<PlainScreen, AskingScreen, SlowScreen> registered;

class PresenterTest : public ScreensTest {
 protected:
  template <class P>
  Ref<P> Register(std::string_view view = "{}", std::string_view container = "{}") {
    // Each call writes the same asset anew with the presenter's class name, so one path serves
    // every presenter here. `view` fills the BaseView, and `container` adds components to the
    // child that carries the motions.
    AddAsset("UI/Home/UIMission.prefab", fmt::format(R"({{"template": "@UI/Kit/Popup.prefab",
      "components": {{"BaseView": {}, "{}": {{}}}}, "children": [{{"at": "Container", "components": {}}}]}})",
                                                     view, ClassOf<P>().name, container));
    return Await(UIManagerExtension::Register<P>(Modal, HomeUI::MISSION, listener.Get()));
  }
};

TEST_F(PresenterTest, ARunWaitsForTheOpeningDuringWhichKeyAndCloseDoNothing) {
  const Ref<PlainScreen> screen = Register<PlainScreen>(R"({"preventInteractionDuringAnimation": true})");
  const Ref<BaseView> view = screen->View();
  for (int run = 0; run < 2; ++run) {
    const Task<> running = screen->Run();
    // A close during the opening is done at once and changes nothing, and the key is ignored as
    // well. Both must leave the run waiting and the view in OPEN.
    EXPECT_TRUE(screen->CloseView().IsDone());
    Play("key Escape");
    EXPECT_TRUE(!running.IsDone() && view->State() == State::OPEN && !view->Interactable());
    Await(running);
    RunFrames(2);
    EXPECT_TRUE(view->State() == State::OPENED && view->Interactable() && Blur() == 1);

    const Task<> dismissed = screen->object->Add<UICloseAwaiter>()->WaitForClose();
    Play("key Escape");
    // While the view closes it is still shown and the back key is guarded. Both end together with
    // the closing, and the blur goes too.
    EXPECT_TRUE(view->State() == State::CLOSE && view->IsActiveContainer() && manager->IsGuardBackKey());
    Await(dismissed);
    RunFrames(2);
    EXPECT_TRUE(!view->IsActiveContainer() && !manager->IsGuardBackKey() && Blur() == 0);
  }
  EXPECT_EQ(screen->setups, 1);
}

TEST_F(PresenterTest, AScreenOpensNoMoreOnceItIsReleased) {
  const Ref<PlainScreen> screen = Register<PlainScreen>();
  bool isOpening = false;
  screen->View()->OnViewOpen.Add(listener.Get(), [&] { isOpening = true; });
  UIManagerExtension::Release(screen);
  // The run fails without firing the open event, and without an error in the log.
  EXPECT_TRUE(screen->Run().HasFailed());
  EXPECT_FALSE(isOpening);
  EXPECT_THAT(TakeErrors(), IsEmpty());
}

TEST_F(PresenterTest, FailuresAreSorted) {
  const auto server = [](::enm::Result result) { return std::make_exception_ptr(HomeResponseException(result)); };
  // A required reboot is passed to the caller at home only, and a timeout is swallowed with the
  // screen kept. A cancelled opening releases the screen quietly. Another error is told to the
  // handler, logged once, and releases the screen.
  const struct {
    std::exception_ptr failure;
    bool atHome, isPassedOn, isTold, isReleased;
  } cases[] = {
      {server(::enm::ERROR_REBOOT_REQUIRED), false, false, false, false},
      {server(::enm::ERROR_REBOOT_REQUIRED), true, true, false, false},
      {server(::enm::ERROR_TIMEOUT), true, false, false, false},
      {std::make_exception_ptr(OpenViewCancelledException()), true, false, false, true},
      {std::make_exception_ptr(std::runtime_error("broken")), true, false, true, true},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(&expected - cases);
    // The home state stays once it is entered, so the row that is not at home has to come first.
    if (expected.atHome && !IHomeState::IsRunning()) GameManager::I()->Enter<StateAtHome>();
    const Ref<PlainScreen> screen = Register<PlainScreen>();
    bool isTold = false;
    screen->SetParameter(expected.failure).SetHandler({.OnError = [&](std::exception_ptr) { isTold = true; }});
    EXPECT_EQ(!Await(Try(screen->Run())), expected.isPassedOn);
    EXPECT_EQ(isTold, expected.isTold);
    EXPECT_EQ(screen->IsPendingDestroy(), expected.isReleased);
    EXPECT_EQ(TakeErrors().size(), size_t{expected.isTold});
  }
}

TEST_F(PresenterTest, AnAwaitedScreenGivesItsFirstAnswerOrAFailureAndStaysRegistered) {
  const Ref<AskingScreen> screen = Register<AskingScreen>();
  // The cancelled opening becomes an answer without success, and the screen can be run again
  // below.
  EXPECT_FALSE(Await(screen->SetParameter(std::make_exception_ptr(OpenViewCancelledException())).Run()).succeeded);

  const auto asking = screen->SetParameter(nullptr).Run();
  // An answer during the opening is kept until the view is open, and then closes it. The second
  // answer comes too late, so the result is 7.
  screen->CloseWith(7);  // while it opens
  screen->CloseWith(8);
  const ViewResult<int> answer = Await(asking);
  EXPECT_TRUE(answer.succeeded && answer.result == 7);
  EXPECT_EQ(screen->View()->State(), State::CLOSED);

  const auto again = screen->Run();
  Play("wait 0.5; key Escape");
  EXPECT_EQ(Await(again).result, -1);
}

TEST_F(PresenterTest, APressInOneRunDoesNotAnswerTheNext) {
  const Ref<AskingScreen> screen = Register<AskingScreen>();
  for (const double secondsBeforeThePress : {0.0, 0.5}) {  // while it opens, and when it is open
    screen->Run().Ignore();
    RunFor(secondsBeforeThePress);
    screen->CloseWith(7);
    // The next run starts right after the press that answers the run before it. It has to open the
    // screen and stay without an answer until 8 is given, instead of taking over the 7.
    const auto next = screen->Run();
    RunFor(1);
    ASSERT_TRUE(!next.IsDone() && screen->View()->State() == State::OPENED);
    screen->CloseWith(8);
    EXPECT_EQ(Await(next).result, 8);
  }
}

TEST_F(PresenterTest, APressThatWaitsForTheOpeningBearsTheScreensEnd) {
  const Ref<AskingScreen> screen = Register<AskingScreen>();
  const auto asking = screen->Run();
  screen->CloseWith(7);
  // This destroys the owner, and the screen with it, while the press still waits for the opening
  // to end. The run must fail and nothing may be logged.
  listener.Reset();
  RunFor(1);
  EXPECT_TRUE(asking.HasFailed());
  EXPECT_THAT(TakeErrors(), IsEmpty());
}

TEST_F(PresenterTest, TheBlurEndsWithTheLastLayerAlsoIfThatHasNoSwitch) {
  const Ref<PlainScreen> screen = Register<PlainScreen>();
  Await(screen->Run());
  const Ref<SceneObject> window = SceneObject::Create("Window", manager->GetCanvas(Home)->object);
  // This layer has no BaseView that could switch the blur. The blur must stay when the screen
  // above closes, and end with the reset.
  manager->SetExclusiveModal(*window, true);
  Await(screen->CloseView());
  EXPECT_EQ(Blur(), 1);
  manager->ResetExclusiveModal(*window);
  RunFrames(2);
  EXPECT_EQ(Blur(), 0);
}

TEST_F(PresenterTest, AScreenThatIsDestroyedAtAnyMomentLeavesNoWaiterGuardOrBlur) {
  // The moments reach from the start of the opening to the closing, which the press at 0.4 begins.
  // Even then the run is cancelled, since an answer is handed over only when the view has closed.
  for (const double seconds : {0.0, 0.1, 0.3, 0.4}) {
    SCOPED_TRACE(seconds);
    const Ref<AskingScreen> screen = Register<AskingScreen>();
    const auto asking = screen->Run();
    RunFor(seconds);
    if (seconds > 0.3) screen->CloseWith(1);
    manager->Unregister(listener.Get());
    EXPECT_THROW(Await(asking), Cancelled);
    RunFor(0.5);
    EXPECT_FALSE(manager->IsGuardBackKey());
    EXPECT_EQ(Blur(), 0);
  }
}

constexpr std::string_view WithDirector = R"({"PlayableDirector": {}, "PlayableDirectorHelper": {}})";

TEST_F(PresenterTest, AnOpeningThatFailsLeavesNothingOnTheScreen) {
  // The timeline has no track, so playing it fails. The run ends without success, and the view,
  // the guard, the modal layer and the blur must be as they were before.
  const Ref<AskingScreen> screen = Register<AskingScreen>(R"({"tlOpen": {"duration": 1}})", WithDirector);
  EXPECT_FALSE(Await(screen->Run()).succeeded);
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("Animation Track")));
  EXPECT_TRUE(screen->View()->State() == State::NONE && !screen->View()->IsActiveContainer());
  EXPECT_TRUE(!manager->IsGuardBackKey() && manager->GetActiveModalLayer(Modal).empty() && Blur() == 0);
}

TEST_F(PresenterTest, AMotionWithoutLengthTakesNoTimeAndAClosingThatFailsStillEnds) {
  const Ref<PlainScreen> screen =
      Register<PlainScreen>(R"({"animOpen": "", "tlClose": {"duration": 1}})", WithDirector);
  int closings = 0;
  screen->View()->OnViewClosed.Add(listener.Get(), [&] { ++closings; });
  // The run is done without a single frame. The closing motion has no track and logs one error,
  // but the closed event still fires once and the guard and the blur are gone.
  EXPECT_TRUE(screen->Run().IsDone());
  Await(screen->CloseView());
  EXPECT_THAT(TakeErrors(), SizeIs(1));
  EXPECT_TRUE(closings == 1 && screen->View()->State() == State::CLOSED && !manager->IsGuardBackKey() && Blur() == 0);
}

TEST_F(PresenterTest, AViewThatIsOpenedWhileItClosesEndsUpOpen) {
  const Ref<BaseView> view = Register<PlainScreen>()->View();
  Await(view->Open());
  // The closing is not awaited, so the opening overtakes it. The extra second would reveal a
  // closing that still went on and hid the view.
  view->Close().Ignore();
  Await(view->Open());
  RunFor(1);
  EXPECT_TRUE(view->State() == State::OPENED && view->IsActiveContainer());
}

TEST_F(PresenterTest, ABusyScreenIgnoresTheBackKeyAndADialogAboveItDoesNot) {
  const Ref<PlainScreen> screen = Register<PlainScreen>();
  Await(screen->Run());
  Source<> answer(listener.Get());
  WhileBusy(*screen->View(), answer.Answer());
  const Task<bool> asking = DialogHelper::ShowInformationDialog("?", Modal);
  // The first press closes the dialog above, although the screen below is busy. The second press
  // meets the busy screen and is ignored, and the screen closes only after the work has ended.
  Play("await \"Window\"; wait 0.5; key Escape; wait 0.5; key Escape; wait 0.5");
  EXPECT_TRUE(asking.IsDone() && screen->View()->IsVisible());
  answer.Set();
  Play("key Escape; wait 0.5");
  EXPECT_FALSE(screen->View()->IsVisible());
}

TEST_F(PresenterTest, TheBackKeyDoesNotAskToQuitWhileAScreenIsOnItsWay) {
  GameManager::I()->Enter<StateAtHome>();
  const Task<> opening = Register<SlowScreen>()->Run();
  // The press falls into the 0.3 seconds of preparation. The one presenter found at the end is the
  // slow screen itself, so no question was opened.
  Play("key Escape");
  Await(opening);
  EXPECT_EQ(FindObjectsOfType<Presenter>().size(), 1u);
}

TEST_F(PresenterTest, ASuspendedScreenComesBackWithItsBlurAndTheBackKey) {
  const Ref<PlainScreen> lower = Register<PlainScreen>();
  Await(lower->Run());
  // An inactive screen gives up its blur and does not get the key, yet it keeps the state OPENED.
  // Active again, it takes both back without another run.
  lower->object->SetActive(false);
  Play("wait 0.1; key Escape; wait 0.5");
  EXPECT_TRUE(Blur() == 0 && lower->View()->State() == State::OPENED);
  lower->object->SetActive(true);
  RunFrames(2);
  EXPECT_EQ(Blur(), 1);
  Play("key Escape; wait 0.5");
  EXPECT_TRUE(Blur() == 0 && lower->View()->State() == State::CLOSED);
}

TEST_F(PresenterTest, WhatIsShownUntilClosedIsNewEachTimeAndLeavesNothing) {
  // This call is made for the prefab that it writes. The instance is dropped at once, so that each
  // round has to make its own.
  Register<PlainScreen>();
  manager->Unregister(listener.Get());
  for (int round = 0; round < 2; ++round) {
    int presses = 0;
    const auto prepare = [&](PlainScreen& screen) { screen.View()->OnViewClosed.Add(&screen, [&] { ++presses; }); };
    const Task<> showing = UIManagerExtension::ShowUntilClosed<PlainScreen>(Modal, HomeUI::MISSION, nullptr, prepare);
    Shown<PlainScreen>();
    Play("wait 0.5; key Escape");
    // The press starts the closing, which takes time, so the task cannot be done yet.
    EXPECT_FALSE(showing.IsDone());
    Await(showing);
    RunFrames(2);
    EXPECT_TRUE(presses == 1 && !FindObjectOfType<PlainScreen>());
  }
}

TEST_F(PresenterTest, AMissingTemplateOrPresenterFailsWithThePath) {
  const auto add = [&](HomeUI id) { Await(UIManagerExtension::Add<PlainScreen>(Home, id, nullptr)); };
  EXPECT_THAT([&] { add(HomeUI{100}); }, Throws<std::runtime_error>());
  // The message has to name the path, and neither failure may leave a half-made child on the
  // canvas.
  EXPECT_THAT([&] { add(HomeUI::SIMPLE_DIALOG); },
              ThrowsMessage<std::runtime_error>("home ui prefab is not found.: name=UI/Home/UISIMPLEDIALOG"));
  EXPECT_EQ(manager->GetCanvas(Home)->object->ChildCount(), 0u);
}

}  // namespace

}  // namespace Qel
