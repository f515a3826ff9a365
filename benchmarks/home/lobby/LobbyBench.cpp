#include <malloc.h>

#include "benchmarks/support/DrawnFrames.h"
#include "engine/app/Application.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/GameTest.h"

namespace Qel {
namespace {

struct LobbyScreen {
  const char* name;
  const char* button = nullptr;  // opens it
  const char* sign = nullptr;    // is seen once it is open
  const char* way = "";          // to the button
};

constexpr LobbyScreen Screens[] = {
    {"street"},
    {"phone", "Phone", "BackToGameButton"},
    {"cards", "Toggles/Revolver", "Magazine1"},
    {"gangs", "Toggles/Gang", "Dress"},
    {"gacha", "Toggles/Gacha", "Tickets"},
    {"shop", "Credits", "Product"},
    {"settings", "Settings", "GroupCamera"},
    {"presents", "PresentButton", "ReceiveAll", R"(tap "Phone"; await "PresentButton")"},
    {"community", "CommunityButton", "WriteTweet", R"(tap "Phone"; await "CommunityButton")"},
};

// The lobby of a new player.
class Lobby : public GameTest {
 public:
  explicit Lobby(Presentation presentation)
      : GameTest([presentation] { Application::I()->presentation = presentation; }) {
    LaunchAs("Tester");
    Application::I()->drawsOnRequest = true;  // nobody sees the way to the first screen
    Play("wait 100");                         // for the templates of all screens, which the lobby loads beforehand
  }

  void Open(const LobbyScreen& screen) {
    if (screen.button) Play(fmt::format(R"(tap "{}"; await "{}"; wait 1)", screen.button, screen.sign));
  }
  void Close(const LobbyScreen& screen) { Play(fmt::format(R"(key Escape; gone "{}"; wait 1)", screen.sign)); }
  using GameTest::Play;
  using GameTest::RunFrames;

 private:
  void TestBody() override {}
};

// A screen on which nothing is touched, drawn off-screen by the real driver.
void LobbyFrame(benchmark::State& state) {
  constexpr int MeasuredFrames = 300;
  const LobbyScreen& screen = Screens[state.range(0)];
  state.SetLabel(screen.name);
  Lobby lobby(Presentation::Offscreen);
  AccountManager::I()->config.quality.level = Config::Quality::Level::Lv2;  // the default without a graphics card
  AccountManager::I()->CallConfigChangedAll();
  lobby.Play(screen.way);
  lobby.Open(screen);
  Application::I()->drawsOnRequest = false;
  DrawnFrames frames(state);
  for (auto _ : state) {
    for (int i = 0; i < MeasuredFrames; ++i) frames.Measure([&] { lobby.RunFrames(); });
  }
}
BENCHMARK(LobbyFrame)
    ->ArgName("screen")
    ->DenseRange(0, std::size(Screens) - 1)
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

// What openings leave behind, beyond what the first ones have left.
void LobbyScreenOpenings(benchmark::State& state) {
  constexpr int RoundsToWarmUp = 10;
  const LobbyScreen& screen = Screens[state.range(0)];
  state.SetLabel(screen.name);
  Lobby lobby(Presentation::None);
  lobby.Play(screen.way);
  const auto openAndClose = [&] {
    lobby.Open(screen);
    lobby.Close(screen);
  };
  for (int round = 0; round < RoundsToWarmUp; ++round) openAndClose();
  const auto objects = static_cast<double>(Lifetime::ObjectCount());
  const auto bytes = static_cast<double>(mallinfo2().uordblks);
  for (auto _ : state) openAndClose();
  state.counters["objects left"] = static_cast<double>(Lifetime::ObjectCount()) - objects;
  state.counters["bytes left"] = static_cast<double>(mallinfo2().uordblks) - bytes;
}
BENCHMARK(LobbyScreenOpenings)
    ->ArgName("screen")
    ->DenseRange(1, std::size(Screens) - 1)
    ->Iterations(100)
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
