/*
 * Boots the game with managers and states made for the test and checks the rules of moving between
 * states. Managers are set up and waited for by StateBoot, which then gives way to StateLogin.
 * Most tests replace that login by a StateProbe and drive SwitchTo, SuspendFor and Return by hand,
 * reading the counters that the probe and the managers keep. The others cover what outlasts a
 * scene load, the safe area, the frame rate and the look-up of the server.
 */
#include "app/FirstScene.h"
#include "app/states/StateBoot.h"
#include "app/states/StateLogin.h"
#include "core/ISafeAreaEventHandler.h"
#include "core/IStateExitHandler.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using namespace testing;

// A manager that becomes ready only when the test says so. It counts its setups and records the
// state exits and safe areas it is told of.
struct SlowManager : Component, IGameSystem, ISafeAreaEventHandler, IStateExitHandler {
  void Setup() override { ++setups; }
  bool IsReady() const override { return ready; }
  void OnSafeAreaChanged(const Rect& area) override { safeAreas.push_back(area); }
  void OnStateExit(const Object& state) override {
    // Thrown before the exit is recorded, so a refused exit leaves no trace in the list.
    if (refusesExits) throw std::runtime_error("stuck");
    exits.push_back(&state);
  }

  bool ready = false;
  bool refusesExits = false;
  int setups = 0;
  std::vector<const Object*> exits;
  std::vector<Rect> safeAreas;
};

// Setup fails, yet readiness is still the plain field, so a test can declare it ready afterwards.
struct BrokenManager : SlowManager {
  void Setup() override { throw std::runtime_error("no device"); }
};

// The using lines let the tests call these from outside the state. ticketAtStart copies the
// regulation when the state starts, which shows whether it had been handed over by then; -1 means
// it has not started.
struct StateProbe : GameState {
  struct Regulation {
    int ticket = 0;
  };
  using GameState::Return;
  using GameState::SuspendFor;
  using GameState::SwitchTo;
  void OnStart() override { ticketAtStart = regulation.ticket; }
  void OnReturn() override { ++returns; }

  Regulation regulation;
  int ticketAtStart = -1;
  int returns = 0;
};

class BootTest : public EngineTest {
 protected:
  // Loads a scene with two roots, Game and Other; the argument is the inside of Game's component
  // list in JSON. The doubled braces are single ones after formatting.
  void Start(std::string_view components = R"("GameManager": {})") {
    Scenes::I()->Load(*ParseTemplate(
        fmt::format(R"({{"children": [{{"name": "Game", "components": {{{}}}}}, {{"name": "Other"}}]}})", components)));
  }
  template <class Manager>
  static Ref<Manager> Add() {
    return SceneObject::Create("Manager")->Add<Manager>();
  }
  template <class State>
  static bool IsIn() {
    return bool(GameManager::I()->currentGameState.As<State>());
  }
  // Boots, and puts a state of the test in the place of the login before that has started.
  Ref<StateProbe> BootIntoProbe() {
    RunUntil(&IsIn<StateLogin>);
    DestroyNow(GameManager::I()->currentGameState);
    return GameManager::I()->Enter<StateProbe>();
  }
  size_t TimesLogged(std::string_view text) {
    const std::string log = LogText();
    size_t count = 0;
    // Searches on from one character after each hit.
    for (size_t at = log.find(text); at != log.npos; at = log.find(text, at + 1)) ++count;
    return count;
  }
};

TEST_F(BootTest, WaitsForEveryManagerAndNamesALateOneOnce) {
  Start();
  const Ref<BrokenManager> broken = Add<BrokenManager>();
  const Ref<SlowManager> slow = Add<SlowManager>();
  RunFor(1);
  EXPECT_THAT(TakeErrors(), ElementsAre(AllOf(HasSubstr("BrokenManager"), HasSubstr("no device"))));
  // One second is too early for a warning about late managers.
  EXPECT_EQ(TimesLogged("waiting for"), 0);

  // Setup has thrown, so nothing else would make this one ready. From here only the slow one is
  // missing.
  broken->ready = true;
  // Four times the waiting period, and still a single warning is expected.
  RunFor(4 * StateBoot::WarningSeconds);
  EXPECT_TRUE(IsIn<StateBoot>());
  EXPECT_EQ(slow->setups, 1);
  EXPECT_EQ(TimesLogged("waiting for SlowManager"), 1);
  EXPECT_EQ(TimesLogged("waiting for"), 1);

  slow->ready = true;
  RunFrames();
  EXPECT_TRUE(IsIn<StateLogin>());
  // The boot state is gone and only the login is left on the object.
  EXPECT_THAT(GameManager::I()->object->GetAll<GameState>(), SizeIs(1));
}

TEST_F(BootTest, ARebootSetsUpOnlyWhatIsNotReady) {
  Start();
  const Ref<SlowManager> kept = Add<SlowManager>();
  const Ref<SlowManager> reset = Add<SlowManager>();
  RunFrames();
  kept->ready = reset->ready = true;
  const Ref<StateProbe> state = BootIntoProbe();
  // Only this one has lost its readiness, so only this one may be set up a second time by the new
  // boot.
  reset->ready = false;
  state->SwitchTo<StateBoot>();
  RunFrames(3);
  EXPECT_EQ(kept->setups, 1);
  EXPECT_EQ(reset->setups, 2);
}

TEST_F(BootTest, ASwitchReleasesTheScreensHandsOverAndHappensOnce) {
  Start();
  const Ref<StateProbe> leaving = BootIntoProbe();
  // Added after the boot, since a manager that is not ready would have held it up. This way it
  // also hears just the exits made below.
  const Ref<SlowManager> screens = Add<SlowManager>();
  screens->refusesExits = true;
  // When a screen cannot be released the switch fails as a whole, and the current state stays the
  // same.
  EXPECT_THROW(leaving->SwitchTo<StateProbe>(), std::runtime_error);
  EXPECT_EQ(GameManager::I()->currentGameState, leaving);

  screens->refusesExits = false;
  const Ref<StateProbe> next = leaving->SwitchTo<StateProbe>({.ticket = 7});
  // The state has already handed over. A second switch must throw and not replace the one under
  // way, which is why a single exit is counted below.
  EXPECT_THROW(leaving->SwitchTo<StateBoot>(), std::logic_error);
  RunFrames();
  EXPECT_THAT(screens->exits, SizeIs(1));
  EXPECT_EQ(GameManager::I()->currentGameState, next);
  EXPECT_EQ(next->ticketAtStart, 7);
  // The Ref turns false once the state it points to has been destroyed.
  EXPECT_FALSE(leaving);
}

TEST_F(BootTest, AStateWaitsWithItsScreensUntilTheOtherReturns) {
  Start();
  const Ref<StateProbe> home = BootIntoProbe();
  const Ref<SlowManager> screens = Add<SlowManager>();
  const Ref<StateProbe> draw = home->SuspendFor<StateProbe>({.ticket = 7});
  // A state that waits for another may not switch. It is disabled but kept, and no exit is
  // announced, so its screens remain.
  EXPECT_THROW(home->SwitchTo<StateBoot>(), std::logic_error);
  RunFrames();
  EXPECT_TRUE(draw->IsRunning() && !home->IsEnabled());
  EXPECT_EQ(draw->ticketAtStart, 7);
  EXPECT_THAT(screens->exits, IsEmpty());

  draw->Return();
  RunFrames();
  EXPECT_TRUE(home->IsRunning() && home->IsEnabled());
  EXPECT_EQ(home->returns, 1);
  EXPECT_FALSE(draw);
  // Nobody waits for home, so there is no state to return to.
  EXPECT_THROW(home->Return(), std::logic_error);
}

TEST_F(BootTest, AStateThatLeavesTakesThoseThatWaitForItAlong) {
  Start();
  const Ref<StateProbe> home = BootIntoProbe();
  const Ref<StateProbe> draw = home->SuspendFor<StateProbe>({});
  const Ref<SlowManager> screens = Add<SlowManager>();
  draw->SwitchTo<StateBoot>();
  // The exits come in order: first the state that switches, then the one that was waiting for it.
  EXPECT_THAT(screens->exits, ElementsAre(draw.Get(), home.Get()));
  RunFrames();
  EXPECT_FALSE(home);
  EXPECT_THAT(GameManager::I()->object->GetAll<GameState>(), SizeIs(1));
}

TEST_F(BootTest, TheFirstScenesRootsSurviveALoad) {
  Start();
  // Made after the first scene was loaded, so unlike Game and Other it goes with the next load.
  SceneObject::Create("Later");
  Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Scenes/Empty.scene"));
  std::vector<std::string> names;
  for (const Ref<Scene>& scene : Scenes::I()->All()) {
    for (const Ref<SceneObject>& root : scene->Roots()) names.push_back(root->name);
  }
  EXPECT_THAT(names, ElementsAre("Game", "Other"));
}

TEST_F(BootTest, TheCamerasOfTheFirstSceneAreFoundAndKept) {
  LoadFirstScene();
  // A scene in Single mode takes the place of the others; the cameras read below must have
  // outlived that.
  Scenes::I()->CreateEmpty("Next", SceneMode::Single);
  const Ref<GameManager> game = GameManager::I();
  EXPECT_LT(game->mainCamera->order, game->uiCamera->order);
  EXPECT_LT(game->uiCamera->order, game->uiCameraModal->order);
  EXPECT_FALSE(game->topPlayerCamera->object->IsActive());
}

TEST_F(BootTest, TheSafeAreaIsToldOnceAndThenWhenItChanges) {
  Start();
  const Ref<SlowManager> manager = Add<SlowManager>();
  const Rect whole = Screen::I()->SafeArea();
  const Rect notched{0, 20, 540, 900};
  RunFrames(5);
  Screen::I()->Reshape(Screen::I()->Size(), notched);
  RunFrames(5);
  // Ten frames, but only two reports: the area at the start and the changed one.
  EXPECT_THAT(manager->safeAreas, ElementsAre(whole, notched));
}

TEST_F(BootTest, AFrameRateBelowOneLeavesTheEngines) {
  // 30 is taken over, while 0 and -1 leave the 60 of the engine. Each case restarts, so no rate is
  // carried into the next.
  for (const auto& [wanted, rate] : {std::pair(30, 30), {0, 60}, {-1, 60}}) {
    Restart();
    Start(fmt::format(R"("GameManager": {{"environment": {{"targetFrameRate": {}}}}})", wanted));
    EXPECT_EQ(Application::I()->targetFrameRate, rate);
    EXPECT_FLOAT_EQ(GameManager::I()->TargetFrameTime(), 1.0f / rate);
  }
}

TEST_F(BootTest, AFailedLookUpKeepsTheServersAddress) {
  KeepPaceWithTheOutside();
  Start();
  for (const char* host : {"127.0.0.1", ""}) {
    GameManager::I()->serverHost = host;
    // The address is compared only after the look-up has ended.
    Await(GameManager::I()->GetHostAddresses());
    EXPECT_EQ(GameManager::I()->serverIPAddress, "127.0.0.1");
  }
}

TEST_F(BootTest, ADevelopersSceneBootsOnceAndAFrameLater) {
  Start(R"("GameManager": {}, "StateDebug": {})");
  RunFrames();
  // One frame after the start nothing has booted yet. The log count below shows that StateDebug
  // and the manager do not both start a boot.
  EXPECT_FALSE(GameManager::I()->IsReady());
  RunUntil(&IsIn<StateLogin>);
  EXPECT_EQ(TimesLogged("entering StateBoot"), 1);
}

}  // namespace
}  // namespace Qel
