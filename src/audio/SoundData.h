#pragma once

#include <string>
#include <vector>

#include "audio/PitchInfo.h"
#include "audio/SoundOptions.h"

namespace Qel {

class Random;

// How one sound is played. A sound that is in no settings asset uses the defaults of its kind.
struct SoundData {
  void Fields(FieldVisitor& f);

  std::string filePath;  // without the extension
  SoundDefine::Mixer mixer = SoundDefine::Mixer::Auto;
  int32_t priority = 100;  // a sound may replace one of the same or lower priority
  float volume = 1;
};

// A piece of music.
struct SoundDataBgm : SoundData {
  SoundDataBgm() { mixer = SoundDefine::Mixer::Bgm; }
  void Fields(FieldVisitor& f);

  float pitch = 1;
  bool isLoopWholeAudio = true;
  // Without isLoopWholeAudio, the section between these times repeats. If the section is empty, the piece plays once.
  // They are doubles, because a float cannot address a single sample of a long piece.
  double introEndTimeSec = 0;
  double loopEndTimeSec = 0;
};

// The fields that sound effects and voices have in common.
struct SoundData3DBase : SoundData {
  void Fields(FieldVisitor& f);
  // A random pitch within the record's range.
  float DrawPitch(Random& random) const;
  // The file to play this time: `filePath` or one of the other takes.
  const std::string& DrawTake(Random& random) const;
  // If the event asks for a pitch, the range is the average of the event's and the record's.
  float TimelineEventPitchRandom(Random& random, const PitchInfo& event) const;

  std::vector<std::string> otherTakes;  // files that sound nearly the same, so that a burst of shots is no echo
  float pitchMin = 1;
  float pitchMax = 1;
  SoundDefine::CurveType curveType = SoundDefine::CurveType::None;
  float spatialBlend = 1;  // applies when the sound is played at a position
  // The mix into reverb zones. It has no effect, because no stage has such a zone.
  bool isReverbMix = false;
  float reverbMixValue = 1;
};

// A sound effect.
struct SoundDataSe : SoundData3DBase {
  SoundDataSe() {
    mixer = SoundDefine::Mixer::SeDefault;
    curveType = SoundDefine::CurveType::Se1;
  }
  void Fields(FieldVisitor& f);

  std::string reverbEmit;  // stored, but not used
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
