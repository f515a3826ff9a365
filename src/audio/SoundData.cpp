#include "audio/SoundData.h"

#include "engine/assets/Settings.h"
#include "engine/base/Random.h"

namespace Qel {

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

void SoundDataSe::Fields(FieldVisitor& f) {
  SoundData::Fields(f);
  f("pitchMin", pitchMin);
  f("pitchMax", pitchMax);
  f("spatialBlend", spatialBlend);
}

float SoundDataSe::DrawPitch(Random& random) const {
  return pitchMin == pitchMax ? pitchMin : random.Range(pitchMin, pitchMax);
}

template <class Data>
void SoundSettings<Data>::Fields(FieldVisitor& f) {
  f("soundDataList", soundDataList);
}

template <class Data>
void SoundSettings<Data>::AfterRead() {
  for (const Data& data : soundDataList) byPath.try_emplace(data.filePath, data);
}

template <class Data>
const Data& SoundSettings<Data>::Get(std::string_view filePath) {
  if (const auto found = byPath.find(filePath); found != byPath.end()) return found->second;
  Data& made = byPath[std::string(filePath)];
  made.filePath = filePath;
  return made;
}

template class SoundSettings<SoundDataBgm>;
template class SoundSettings<SoundDataSe>;

namespace {

const RegisteredSettings<BgmSettings> registeredBgm;
const RegisteredSettings<SeSettings> registeredSe;

}  // namespace
}  // namespace Qel
