/*
 * Reads WAV files into waveforms, and writes the mixer's floats as WAV. DecodeWav walks through
 * the chunks until it meets the samples, with ReadAt checking the bounds. WavWriter puts a header
 * at the start at once; Append adds samples at the end and then writes the header again with the
 * new sizes.
 */
#include "engine/sound/formats/Wav.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <limits>
#include <optional>

#include <fmt/format.h>

namespace Qel {
namespace {

static_assert(std::endian::native == std::endian::little, "the records below are read and written as they lie");

using Tag = std::array<char, 4>;
constexpr Tag RiffTag{'R', 'I', 'F', 'F'};
constexpr Tag WaveTag{'W', 'A', 'V', 'E'};
constexpr Tag FormatTag{'f', 'm', 't', ' '};
constexpr Tag DataTag{'d', 'a', 't', 'a'};

constexpr uint16_t Pcm = 1;
constexpr uint16_t Extensible = 0xfffe;  // the real encoding then follows later in the chunk
constexpr size_t ExtensibleEncodingOffset = 24;

struct ChunkHeader {
  Tag tag;
  uint32_t size;
};

struct FileHeader {
  ChunkHeader riff;
  Tag kind;
};

// The defaults describe what WavWriter writes; ReadFormat overwrites them all.
struct Format {
  uint16_t encoding = Pcm;
  uint16_t channels = MixChannels;
  uint32_t rate = MixRate;
  uint32_t bytesPerSecond = MixRate * MixChannels * sizeof(int16_t);
  uint16_t bytesPerFrame = MixChannels * sizeof(int16_t);
  uint16_t bitsPerSample = 16;
};

struct WrittenHeader {
  FileHeader file;
  ChunkHeader formatChunk{FormatTag, sizeof(Format)};
  Format format;
  ChunkHeader dataChunk;
};

template <class T>
T ReadAt(ByteView bytes, size_t offset) {
  if (offset + sizeof(T) > bytes.size()) throw SoundError("the WAV file is cut short");
  T value;
  // Copies, since a record may start at an address that doesn't suit its type.
  std::memcpy(&value, bytes.data() + offset, sizeof value);
  return value;
}

Format ReadFormat(ByteView chunk) {
  const auto format = ReadAt<Format>(chunk, 0);
  const auto encoding = ReadAt<uint16_t>(chunk, format.encoding == Extensible ? ExtensibleEncodingOffset : 0);
  const int bits = format.bitsPerSample;
  if (encoding != Pcm || (bits != 16 && bits != 24 && bits != 32)) {
    throw SoundError("the WAV file is no PCM of 16, 24 or 32 bits");
  }
  return format;
}

Waveform ReadSamples(const Format& format, ByteView chunk) {
  const size_t width = format.bitsPerSample / 8;
  // Bytes at the end that don't fill a sample are dropped.
  Waveform waveform{static_cast<int>(format.rate), format.channels, std::vector<int16_t>(chunk.size() / width)};
  waveform.Check();
  for (size_t i = 0; i < waveform.samples.size(); ++i) {
    // In 24 bits, sample 1 has the bytes 3 to 5, and the offset is 2 * 3 - 2 = 4.
    waveform.samples[i] = ReadAt<int16_t>(chunk, (i + 1) * width - sizeof(int16_t));  // the two highest bytes
  }
  return waveform;
}

int16_t Quantize(float sample) {
  using Limits = std::numeric_limits<int16_t>;
  // The scale is 32768: -1 becomes -32768, while 1 would be 32768 and is clamped to 32767.
  return static_cast<int16_t>(std::clamp<long>(std::lrint(sample * -Limits::min()), Limits::min(), Limits::max()));
}

}  // namespace

Waveform DecodeWav(ByteView file) {
  const auto header = ReadAt<FileHeader>(file, 0);
  if (header.riff.tag != RiffTag || header.kind != WaveTag) throw SoundError("it is no WAV file");
  std::optional<Format> format;
  // Ends by returning or throwing: behind the last chunk, ReadAt finds no further header and
  // throws.
  for (size_t offset = sizeof header;;) {
    const auto [tag, size] = ReadAt<ChunkHeader>(file, offset);
    offset += sizeof(ChunkHeader);
    // Compares with what is left, so that a huge size can't overflow a sum.
    if (size > file.size() - offset) throw SoundError("the WAV file is cut short");
    const ByteView chunk = file.subspan(offset, size);
    if (tag == FormatTag) format = ReadFormat(chunk);
    if (tag == DataTag && format) return ReadSamples(*format, chunk);
    // Chunks start at even offsets: one of 5 bytes is followed by a padding byte.
    offset += chunk.size() + chunk.size() % 2;
  }
}

WavWriter::WavWriter(std::filesystem::path path) : path(std::move(path)), file(this->path, std::ios::binary) {
  WriteHeader();
}

void WavWriter::Append(std::span<const float> samples) {
  const size_t added = samples.size() * sizeof(int16_t);
  if (sizeof(WrittenHeader) + dataSize + added > std::numeric_limits<uint32_t>::max()) {
    throw SoundError(fmt::format("{} is as long as a WAV file can be", path.string()));
  }
  // WriteHeader has left the position right behind the header.
  file.seekp(0, std::ios::end);
  for (const float sample : samples) {
    const int16_t quantized = Quantize(sample);
    file.write(reinterpret_cast<const char*>(&quantized), sizeof quantized);
  }
  dataSize += added;
  WriteHeader();
}

void WavWriter::WriteHeader() {
  // Counts all that follows the first chunk header: 44 - 8 + 100 = 136 for 100 bytes of samples.
  const uint32_t riffSize = sizeof(WrittenHeader) - sizeof(ChunkHeader) + dataSize;
  const WrittenHeader header{.file = {{RiffTag, riffSize}, WaveTag}, .dataChunk = {DataTag, dataSize}};
  file.seekp(0).write(reinterpret_cast<const char*>(&header), sizeof header).flush();
  // A stream stays failed, so this also catches a failed open and failed writes in Append.
  if (!file) throw SoundError(fmt::format("{} can't be written", path.string()));
}

}  // namespace Qel
