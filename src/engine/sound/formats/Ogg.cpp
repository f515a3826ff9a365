/*
 * Decodes an Ogg Vorbis file that lies in memory into 16-bit samples. DecodeOgg lets libvorbis
 * read the bytes through the callbacks of MemoryFile, collects the samples piece by piece, and at
 * last compares their number with the length that the stream states.
 */
#include "engine/sound/formats/Ogg.h"

#include <algorithm>
#include <bit>
#include <cstdio>

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include "engine/base/Finally.h"

namespace Qel {
namespace {

// Presents bytes in memory as a file to libvorbis.
struct MemoryFile {
  static size_t Read(void* to, size_t size, size_t count, void* self) {
    auto& [bytes, offset] = *static_cast<MemoryFile*>(self);
    count = std::min(count, (bytes.size() - offset) / size);
    std::copy_n(bytes.begin() + offset, count * size, static_cast<uint8_t*>(to));
    offset += count * size;
    return count;
  }

  static int Seek(void* self, ogg_int64_t distance, int whence) {
    auto& [bytes, offset] = *static_cast<MemoryFile*>(self);
    const size_t origin = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? offset : bytes.size();
    // A negative distance wraps around to the right target: from 100, a distance of -30 gives 70.
    // A target before the start becomes a huge number, which the next check refuses like one past
    // the end.
    const size_t target = origin + static_cast<size_t>(distance);
    if (target > bytes.size()) return -1;
    offset = target;
    return 0;
  }

  static long Tell(void* self) { return static_cast<long>(static_cast<MemoryFile*>(self)->offset); }

  ByteView bytes;
  size_t offset = 0;
};

// The length in the file's header is not trusted: the buffer grows with the samples that are actually decoded.
void ReadSamples(OggVorbis_File& stream, std::vector<int16_t>& samples) {
  constexpr int BigEndian = std::endian::native == std::endian::big;
  constexpr int Signed = 1;
  int16_t piece[4096];
  // The check comes before each piece, so the samples pass the limit by one piece at most.
  while (samples.size() <= Waveform::MaxSamples) {
    const long size =
        ov_read(&stream, reinterpret_cast<char*>(piece), sizeof piece, BigEndian, sizeof *piece, Signed, nullptr);
    if (size < 0) throw SoundError("the Ogg file is damaged");
    if (size == 0) break;
    // ov_read counts bytes: 8192 of them are 4096 samples.
    samples.insert(samples.end(), piece, piece + size / sizeof *piece);
  }
  samples.shrink_to_fit();
}

}  // namespace

Waveform DecodeOgg(ByteView file) {
  MemoryFile memory{file};
  OggVorbis_File stream;
  const ov_callbacks callbacks{&MemoryFile::Read, &MemoryFile::Seek, nullptr, &MemoryFile::Tell};
  if (ov_open_callbacks(&memory, &stream, nullptr, 0, callbacks) != 0) throw SoundError("it is no Ogg Vorbis file");
  // Runs before `memory` and `stream` go, as both were declared earlier.
  const Finally close([&] { ov_clear(&stream); });
  if (ov_streams(&stream) != 1) throw SoundError("the Ogg file is a chain of several streams");

  const vorbis_info& info = *ov_info(&stream, 0);
  Waveform waveform{static_cast<int>(info.rate), info.channels};
  ReadSamples(stream, waveform.samples);
  waveform.Check();
  // A file cut off between two pages can decode without an error, but lacks the page that is
  // marked as the last.
  const bool isWhole = stream.os.e_o_s && std::cmp_equal(waveform.FrameCount(), ov_pcm_total(&stream, 0));
  if (!isWhole) throw SoundError("a piece of the Ogg file is missing");
  return waveform;
}

}  // namespace Qel
