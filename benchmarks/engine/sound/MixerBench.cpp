#include "benchmarks/support/Allocations.h"
#include "engine/base/Random.h"
#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"
#include "engine/sound/MixerSettings.h"
#include "engine/sound/formats/Ogg.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"

namespace Qel {
namespace {

constexpr int FrameRate = 60;

// Each has a clip of its own at another rate than the mixer's, so that nothing is saved by caches or by copying.
Ref<AudioSource> StartVoice(int channels, std::string bus, Random& random) {
  constexpr int Rate = 44'100;
  Waveform noise{Rate, channels, std::vector<int16_t>(Rate * channels)};
  for (int16_t& sample : noise.samples) sample = static_cast<int16_t>(random.Next());
  const Ref<AudioSource> source = SceneObject::Create("Voice")->Add<AudioSource>();
  source->clip = MakeAsset<AudioClip>(std::move(noise));
  source->bus = std::move(bus);
  source->loop = true;
  source->pitch = random.Range(0.8f, 1.2f);
  source->spatialBlend = 1;
  source->Play();
  return source;
}

// One iteration is a second of sound in sixty whole frames, in each of which every voice moves.
void SecondOf72Voices(benchmark::State& state) {
  Time::UseSteppedClock({});
  {
    const auto settings = MakeAsset<MixerSettings>();
    settings->buses = {"Music", "Effects"};
    settings->duckings = {{"Effects", "Music", 6}};
    Mixer::I()->Configure(*settings);
  }
  Random random;
  std::vector<Ref<AudioSource>> voices;
  for (int i = 0; i < 72; ++i)
    voices.push_back(i < 4 ? StartVoice(2, "Music", random) : StartVoice(1, "Effects", random));
  Frame::Run(1.0 / FrameRate);
  {
    const AllocationCounter allocations(state);
    for (auto _ : state) {
      for (int frame = 0; frame < FrameRate; ++frame) {
        for (const auto& voice : voices) voice->object->SetPosition(random.InsideUnitSphere() * 20.0f);
        Frame::Run(1.0 / FrameRate);
      }
    }
  }
  Frame::Shutdown();
}
BENCHMARK(SecondOf72Voices)->Unit(benchmark::kMillisecond);

void DecodingTheHomesMusic(benchmark::State& state) {
  const Bytes file = *ReadFile(Folders::Program() / "builtin/Sound/BGM/Home/home_1file_loop.ogg");
  for (auto _ : state) benchmark::DoNotOptimize(DecodeOgg(file));
}
BENCHMARK(DecodingTheHomesMusic)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Qel
