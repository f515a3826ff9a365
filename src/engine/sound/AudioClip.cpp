/*
 * Turns .wav and .ogg data into clips: the waveform is decoded first, and `finish` later moves it
 * into the new asset, so it can be used only once.
 */
#include "engine/sound/AudioClip.h"

#include "engine/assets/AssetReader.h"
#include "engine/sound/formats/Ogg.h"
#include "engine/sound/formats/Wav.h"

namespace Qel {
namespace {

template <Waveform (*Decode)(ByteView)>
AssetDraft DecodeClip(const AssetData& data) {
  const auto waveform = std::make_shared<Waveform>(Decode(data.bytes));
  return {.finish = [waveform](const auto&) { return MakeAsset<AudioClip>(std::move(*waveform)); }};
}

const AssetReader wavReader(".wav", &DecodeClip<&DecodeWav>);
const AssetReader oggReader(".ogg", &DecodeClip<&DecodeOgg>);

}  // namespace

AudioClip::AudioClip(Waveform waveform) : waveform(std::make_shared<Waveform>(std::move(waveform))) {
  // `this->` is needed: the parameter of the same name has been moved from.
  this->waveform->Check();
}

}  // namespace Qel
