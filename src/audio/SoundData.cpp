/*
 * Lists the fields of the sound records for a FieldVisitor, and draws the pitch and the take for
 * one playing of a sound. A derived record passes the visitor to its base first, so the shared
 * fields come before its own. The draws leave the record unchanged and take the caller's
 * generator.
 */
#include "audio/SoundData.h"

#include "engine/base/Random.h"
#include "engine/fields/Fields.h"

namespace Qel {

void PitchInfo::Fields(FieldVisitor& f) {
  f("pitch", pitch);
  f("isRandom", isRandom);
  f("minOffset", minOffset);
  f("maxOffset", maxOffset);
}

void SoundData::Fields(FieldVisitor& f) {
  f("filePath", filePath);
  f("mixer", mixer);
  f("priority", priority);
  f("volume", volume);
}

void SoundDataBgm::Fields(FieldVisitor& f) {
  SoundData::Fields(f);
  f("pitch", pitch);
  f("isLoopWholeAudio", isLoopWholeAudio);
  f("introEndTimeSec", introEndTimeSec);
  f("loopEndTimeSec", loopEndTimeSec);
}

void SoundData3DBase::Fields(FieldVisitor& f) {
  SoundData::Fields(f);
  f("otherTakes", otherTakes);
  f("pitchMin", pitchMin);
  f("pitchMax", pitchMax);
  f("curveType", curveType);
  f("spatialBlend", spatialBlend);
  f("isReverbMix", isReverbMix);
  f("reverbMixValue", reverbMixValue);
}

void SoundDataSe::Fields(FieldVisitor& f) {
  SoundData3DBase::Fields(f);
  f("reverbEmit", reverbEmit);
}

float SoundData3DBase::DrawPitch(Random& random) const {
  // Equal bounds use up no random number.
  return pitchMin == pitchMax ? pitchMin : random.Range(pitchMin, pitchMax);
}

const std::string& SoundData3DBase::DrawTake(Random& random) const {
  if (otherTakes.empty()) return filePath;
  // This needs an exclusive upper bound. With two other takes the draw is 0, 1 or 2: 0 is
  // filePath, and 2 is otherTakes[1].
  const int drawn = random.Range(0, static_cast<int>(otherTakes.size()) + 1);
  return drawn == 0 ? filePath : otherTakes[drawn - 1];
}

float SoundData3DBase::TimelineEventPitchRandom(Random& random, const PitchInfo& event) const {
  // A pitch of exactly 1 that is not random counts as no request. Otherwise a record of 0.8 to 1.0
  // and event bounds of 1.2 and 1.4 give a range of 1.0 to 1.2.
  if (event.pitch == 1 && !event.isRandom) return DrawPitch(random);
  return random.Range((pitchMin + event.LowerBound()) / 2, (pitchMax + event.UpperBound()) / 2);
}

void SoundDataVoice::Fields(FieldVisitor& f) {
  SoundData3DBase::Fields(f);
  f("groupId", groupId);
  f("weight", weight);
  f("vowel", vowel);
}

}  // namespace Qel
