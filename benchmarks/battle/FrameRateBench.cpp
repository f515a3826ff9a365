#include "benchmarks/battle/WatchedMatch.h"
#include "benchmarks/support/DrawnFrames.h"

namespace Qel {
namespace {

constexpr int MeasuredSeconds = 50;

// A match from the end of its opening, at a quality level from 1 to 5.
void FrameRate(benchmark::State& state) {
  const auto level = static_cast<Config::Quality::Level>(state.range(0) - 1);
  const int goal = level == Config::Quality::Level::Lv1 ? 60 : 30;
  WatchedMatch match(level);
  DrawnFrames frames(state);
  for (auto _ : state) {
    for (int left = MeasuredSeconds * goal; left > 0; --left) {
      match.FollowTheFight();
      frames.Measure([&] { match.RunFrames(1, 1.0 / goal); });
    }
  }
  if (!WatchedMatch::IsPlaying()) state.SkipWithError("the match has not begun");
}

// A whole match on level 2, from the buses' start to the end of its ranking, with a local player of this gang.
void WholeMatch(benchmark::State& state) {
  constexpr int FrameRate = 30;
  WatchedMatch match(Config::Quality::Level::Lv2, static_cast<Game::CharacterId>(state.range(0)));
  DrawnFrames frames(state);
  for (auto _ : state) {
    match.PlayToTheEnd([&] { frames.Measure([&] { match.RunFrames(1, 1.0 / FrameRate); }); });
  }
}

BENCHMARK(FrameRate)->ArgName("level")->DenseRange(1, 5)->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK(WholeMatch)->ArgName("gang")->DenseRange(1, 12)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Qel
