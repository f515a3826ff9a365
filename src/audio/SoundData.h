#pragma once

#include <string>

#include "audio/PitchInfo.h"
#include "audio/SoundOptions.h"

namespace Qel {

class Random;

// How one sound is played. A sound that no settings list has the defaults of its kind.
struct SoundData {
  void Fields(FieldVisitor& f);

  std::string filePath;  // without the extension
  SoundDefine::Mixer mixer = SoundDefine::Mixer::Auto;
  int32_t priority = 100;  // a sound takes the place of one whose priority is not higher
  float volume = 1;
};

// A piece of music.
struct SoundDataBgm : SoundData {
  SoundDataBgm() { mixer = SoundDefine::Mixer::Bgm; }
  void Fields(FieldVisitor& f);

  float pitch = 1;
  bool isLoopWholeAudio = true;
  // Otherwise this part repeats; if it is empty, the piece plays once. Not floats: those miss the sample.
  double introEndTimeSec = 0;
  double loopEndTimeSec = 0;
};

// What sound effects and voices share.
struct SoundData3DBase : SoundData {
  void Fields(FieldVisitor& f);
  float DrawPitch(Random& random) const;
  // An event that names a pitch meets the record's range halfway.
  float DrawPitch(Random& random, const PitchInfo& event) const;

  float pitchMin = 1;
  float pitchMax = 1;
  SoundDefine::CurveType curveType = SoundDefine::CurveType::None;
  float spatialBlend = 1;  // when it is played at a position
};

// A sound effect.
struct SoundDataSe : SoundData3DBase {
  SoundDataSe() {
    mixer = SoundDefine::Mixer::SeDefault;
    curveType = SoundDefine::CurveType::Se1;
  }
};

// A spoken line.
struct SoundDataVoice : SoundData3DBase {
  SoundDataVoice() {
    mixer = SoundDefine::Mixer::VoiceDefault;
    curveType = SoundDefine::CurveType::Voice1;
  }
  void Fields(FieldVisitor& f);

  SoundDefine::VoiceGroupId groupId = SoundDefine::VoiceGroupId::None;
  int32_t weight = 1;  // in a random choice from its group
  std::string vowel;   // the mouth's shapes, spread evenly over the line: "aiueo", and '-' for a closed mouth
};

}  // namespace Qel
