#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/sound/AudioSource.h"
#include "engine/sound/Mixer.h"
#include "tests/support/EngineTest.h"

namespace Qel {

// The fixture of tests that listen: it keeps all that the mixer puts out, in the units of a clip's samples.
class SoundTest : public EngineTest {
 protected:
  static constexpr int FramesPerStep = MixRate / 60;
  static constexpr float FullScale = 32768;
  static constexpr int Level = 8000;

  SoundTest() {
    Mixer::I()->mixed.Add(listener.Get(), [this](std::span<const Vec2> block) {
      for (const Vec2& frame : block) heard.push_back(frame * FullScale);
    });
  }

  // Each sample tells where it stands: the first is 1.
  static Waveform Counting(int frames, int rate = MixRate) {
    Waveform waveform{rate};
    for (int i = 1; i <= frames; ++i) waveform.samples.push_back(static_cast<int16_t>(i));
    return waveform;
  }
  static Waveform Steady(int frames = MixRate) { return {.samples = std::vector<int16_t>(frames, Level)}; }
  static double SecondsOf(int64_t frames) { return static_cast<double>(frames) / MixRate; }

  static Ref<AudioSource> MakeSource(Waveform waveform) {
    const Ref<AudioSource> source = SceneObject::Create("Source")->Add<AudioSource>();
    source->clip = MakeAsset<AudioClip>(std::move(waveform));
    return source;
  }

  std::vector<float> Left(size_t from, size_t count) const {
    std::vector<float> samples;
    for (size_t i = from; i < from + count; ++i) samples.push_back(heard.at(i).x);
    return samples;
  }
  // The last frame once all ramps are over.
  Vec2 Settled(double seconds = 0.05) {
    RunFor(seconds);
    return heard.back();
  }

  std::vector<Vec2> heard;
};

}  // namespace Qel
