#include <numeric>

#include <ogg/ogg.h>

#include "engine/sound/detail/Playhead.h"
#include "engine/sound/formats/Ogg.h"
#include "engine/sound/formats/Wav.h"
#include "engine/storage/Files.h"
#include "engine/storage/Folders.h"

namespace Qel {
namespace {

using namespace std::string_view_literals;

// What a decoder lets through must be safe to play.
void DecodeAndPlay(Waveform (*decode)(ByteView), ByteView file) {
  using namespace Detail;
  try {
    const Waveform waveform = decode(file);
    const Phase step = PhaseOfFrame * waveform.rate / MixRate;
    std::array<Vec2, 64> block;
    Playhead({.waveform = &waveform, .end = waveform.FrameCount() * PhaseOfFrame, .step = step}, 0).AddTo(block);
  } catch (const SoundError&) {
  }
}

// Each three bytes of `changes` name a place and its new value.
Bytes Changed(ByteView original, ByteView changes) {
  Bytes file = ToBytes(original);
  for (; changes.size() >= 3; changes = changes.subspan(3)) {
    file[(changes[0] << 8 | changes[1]) % file.size()] = changes[2];
  }
  return file;
}

// Otherwise every change would stop at its page's checksum. The pages lie where the original has them.
void MendChecksums(Bytes& file, ByteView original) {
  constexpr size_t FixedHeaderSize = 27;  // its last byte counts the sizes that follow
  for (size_t offset = 0; offset < original.size();) {
    const ByteView sizes = original.subspan(offset + FixedHeaderSize, original[offset + FixedHeaderSize - 1]);
    const long headerSize = FixedHeaderSize + sizes.size();
    ogg_page page{&file[offset], headerSize, &file[offset + headerSize], std::reduce(sizes.begin(), sizes.end(), 0L)};
    ogg_page_checksum_set(&page);
    offset += page.header_len + page.body_len;
  }
}

}  // namespace
}  // namespace Qel

// libvorbisfile loses 8 bytes when it refuses some damaged files.
extern "C" const char* __lsan_default_suppressions() { return "leak:libvorbisfile"; }

// The bytes are a file, and they are changes to a good file of each format.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  static const Bytes ogg = *ReadFile(Folders::Program() / "test-tone.ogg");
  constexpr auto Wav = "RIFF\0\0\0\0WAVEfmt \x10\0\0\0\1\0\2\0\x40\x1f\0\0\0\x7d\0\0\4\0\x10\0data\4\0\0\0wave"sv;
  const ByteView input(data, size);

  DecodeAndPlay(&DecodeWav, input);
  DecodeAndPlay(&DecodeOgg, input);
  DecodeAndPlay(&DecodeWav, Changed(AsBytes(Wav), input));
  Bytes changedOgg = Changed(ogg, input);
  MendChecksums(changedOgg, ogg);
  DecodeAndPlay(&DecodeOgg, changedOgg);
  return 0;
}
