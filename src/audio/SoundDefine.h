#pragma once

#include <cstdint>
#include <string_view>

namespace Qel::SoundDefine {

// The bus that a sound plays on.
enum class Mixer : uint16_t {
  Auto = 0,  // the one of the sound's record
  Bgm = 1001,
  SeDefault = 2003,
  SeDeepDucking = 2007,
  VoiceDefault = 3002,
};

enum class BgmSlot : int32_t { Main1, Main2, Max };

// As the mixer's settings name it; empty for a value that has no bus.
constexpr std::string_view BusName(Mixer mixer) {
  switch (mixer) {
    case Mixer::Bgm: return "Bgm";
    case Mixer::SeDefault: return "SeDefault";
    case Mixer::SeDeepDucking: return "SeDeepDucking";
    case Mixer::VoiceDefault: return "VoiceDefault";
    default: return {};
  }
}

}  // namespace Qel::SoundDefine
