#include <benchmark/benchmark.h>

#include "engine/storage/Files.h"
#include "engine/video/Film.h"

namespace Qel {
namespace {

constexpr double PictureSeconds = 1.0 / 30;

std::shared_ptr<Film> OpenMovie() { return Film::Open(*ReadFile(QEL_OPENING_MOVIE)); }

// What the pool does before the opening movie can start.
void Prepare(benchmark::State& state) {
  for (auto _ : state) benchmark::DoNotOptimize(OpenMovie()->DecodeSound());
}
BENCHMARK(Prepare)->Unit(benchmark::kMillisecond);

// What it does for each picture, on a screen of this width.
void NextPicture(benchmark::State& state) {
  const Vec2Int size(state.range(0), state.range(0) * 16 / 9);
  std::shared_ptr<Film> film = OpenMovie();
  double seconds = 0;
  for (auto _ : state) {
    benchmark::DoNotOptimize(film->PictureAt(seconds += PictureSeconds, size));
    if (!film->IsOverAt(seconds)) continue;
    film = OpenMovie();
    seconds = 0;
  }
}
BENCHMARK(NextPicture)->Arg(540)->Arg(1080)->Unit(benchmark::kMillisecond)->Iterations(360);

}  // namespace
}  // namespace Qel
