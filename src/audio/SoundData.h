#pragma once

#include <string>
#include <vector>

#include "audio/SoundDefine.h"
#include "engine/base/Hash.h"
#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;
class Random;

// How one sound is played. A sound that no settings list has the defaults of its kind.
struct SoundData {
  void Fields(FieldVisitor& f);

  std::string filePath;  // without the extension
  SoundDefine::Mixer mixer = SoundDefine::Mixer::Auto;
  int32_t priority = 100;  // a sound takes the place of one whose priority is not higher
  float volume = 1;
};

struct SoundDataBgm : SoundData {
  SoundDataBgm() { mixer = SoundDefine::Mixer::Bgm; }
  void Fields(FieldVisitor& f);

  float pitch = 1;
  bool isLoopWholeAudio = true;
  // Otherwise this part repeats; if it is empty, the piece plays once. Not floats: those miss the sample.
  double introEndTimeSec = 0;
  double loopEndTimeSec = 0;
};

struct SoundDataSe : SoundData {
  SoundDataSe() { mixer = SoundDefine::Mixer::SeDefault; }
  void Fields(FieldVisitor& f);
  float DrawPitch(Random& random) const;

  float pitchMin = 1;
  float pitchMax = 1;
  float spatialBlend = 1;  // when it is played at a position
};

// The records of one kind of sound, as a settings asset.
template <class Data>
class SoundSettings : public Asset {
 public:
  void Fields(FieldVisitor& f);
  void AfterRead();

  // The first record of that path; a default one is made if there is none. It lives as long as these settings.
  const Data& Get(std::string_view filePath);

 private:
  std::vector<Data> soundDataList;
  TextMap<Data> byPath;
};

extern template class SoundSettings<SoundDataBgm>;
extern template class SoundSettings<SoundDataSe>;
class BgmSettings : public SoundSettings<SoundDataBgm> {};
class SeSettings : public SoundSettings<SoundDataSe> {};

}  // namespace Qel
