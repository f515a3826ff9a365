#include <filesystem>

#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "benchmarks/battle/WatchedMatch.h"
#include "benchmarks/support/FrameTimes.h"
#include "engine/frame/Frame.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"

namespace Qel {
namespace {

constexpr int ListenedSeconds = 80;

// Adds up the CPU time of the main thread between Start and Stop.
class ThreadStopwatch {
 public:
  void Start() { milliseconds -= ThreadMilliseconds(); }
  void Stop() { milliseconds += ThreadMilliseconds(); }
  double Percent() const { return milliseconds / 10 / ListenedSeconds; }

 private:
  double milliseconds = 0;
};

// The samples of every served effect and voice that is in memory, and of the music that plays.
double LoadedMegabytes() {
  size_t samples = 0;
  const std::filesystem::path served = ContentFolder() / "served/default";
  for (const auto& file : std::filesystem::recursive_directory_iterator(served / "Sound")) {
    if (file.path().extension() != ".ogg") continue;
    const std::string path = file.path().lexically_relative(served).replace_extension().string();
    if (const auto clip = ResourceManager::I()->GetAsset<AudioClip>(path)) samples += clip->Data()->samples.size();
  }
  ForEachEnabled<AudioSource>([&](const AudioSource& source) {
    if (source.clip && source.bus == BusName(SoundDefine::Mixer::Bgm)) samples += source.clip->Data()->samples.size();
  });
  return static_cast<double>(samples * sizeof(int16_t)) / 1e6;
}

// The sound of a 36-player match, heard in the thick of the fight. The shares are per cent of one core. Without a
// device, the main thread mixes. The manager's step is measured by running it once more; its requests are not included.
void MatchSound(benchmark::State& state) {
  WatchedMatch match(Config::Quality::Level::Lv3);
  Application::I()->drawsOnRequest = true;

  ThreadStopwatch mixer, manager;
  const FramePass before(FrameStage::Sound, "Before the mixer", [&] { mixer.Start(); }, -1000);
  const FramePass after(FrameStage::Sound, "After the mixer", [&] { mixer.Stop(); }, 1000);
  float peak = 0;
  const Own<Object> listener = MakeOwn<Object>();
  Mixer::I()->mixed.Add(listener.Get(), [&](std::span<const Vec2> block) {
    mixer.Stop();
    for (const Vec2& frame : block) peak = std::max({peak, std::abs(frame.x), std::abs(frame.y)});
    mixer.Start();
  });

  int mostSounds = 0;
  for (auto _ : state) {
    for (int frame = 0; frame < ListenedSeconds * 60; ++frame) {
      match.FollowTheFight();
      match.RunFrames();
      manager.Start();
      SoundManager::I()->FrameStep();
      manager.Stop();
      int sounds = 0;
      ForEachEnabled<AudioSource>([&](const AudioSource& source) { sounds += source.IsPlaying(); });
      mostSounds = std::max(mostSounds, sounds);
    }
  }
  if (!WatchedMatch::IsPlaying()) return state.SkipWithError("the match has not begun");
  state.counters["mixer_percent"] = mixer.Percent();
  state.counters["manager_percent"] = manager.Percent();
  state.counters["loaded_mb"] = LoadedMegabytes();
  state.counters["most_sounds"] = mostSounds;
  state.counters["peak"] = peak;
}
BENCHMARK(MatchSound)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Qel
