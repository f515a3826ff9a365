#include <malloc.h>

#include "benchmarks/support/DrawnFrames.h"
#include "engine/app/Application.h"
#include "shell/settings/AccountManager.h"
#include "tests/game/GameTest.h"

namespace Qel {
namespace {

struct LobbyScreen {
  const char* name;
  const char* way;   // to the button that opens it
  const char* open;  // until it is seen
  const char* close;
};

constexpr LobbyScreen Screens[] = {
    {"street", "", "", ""},
    {"phone", "", R"(tap "Phone"; await "BackToGameButton")", R"(key Escape; gone "BackToGameButton")"},
    {"cards", "", R"(tap "Toggles/Revolver"; await "Magazine1")", R"(key Escape; gone "Magazine1")"},
    {"gangs", "", R"(tap "Toggles/Gang"; await "Dress")", R"(key Escape; gone "Dress")"},
    {"gacha", "", R"(tap "Toggles/Gacha"; await "Tickets")", R"(key Escape; gone "Tickets")"},
    {"shop", "", R"(tap "Credits"; await "Product")", R"(key Escape; gone "Product")"},
    {"settings", "", R"(tap "Settings"; await "GroupCamera")", R"(key Escape; gone "GroupCamera")"},
    {"presents", R"(tap "Phone"; await "PresentButton")", R"(tap "PresentButton"; await "ReceiveAll")",
     R"(key Escape; gone "ReceiveAll")"},
    {"community", R"(tap "Phone"; await "CommunityButton")", R"(tap "CommunityButton"; await "WriteTweet")",
     R"(key Escape; gone "WriteTweet")"},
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

  void Open(const LobbyScreen& screen) { Play(fmt::format("{}; wait 1", screen.open)); }
  void Close(const LobbyScreen& screen) { Play(fmt::format("{}; wait 1", screen.close)); }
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
