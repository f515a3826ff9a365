#pragma once

#include <filesystem>
#include <fstream>
#include <span>

#include "engine/base/Bytes.h"
#include "engine/sound/Waveform.h"

namespace Qel {

// Reads PCM of 16, 24 or 32 bits. Throws SoundError.
Waveform DecodeWav(ByteView file);

// Writes what the mixer puts out as 16-bit PCM. The file is whole after each Append. Failures are SoundErrors.
class WavWriter {
 public:
  explicit WavWriter(std::filesystem::path path);

  void Append(std::span<const float> samples);

 private:
  void WriteHeader();

  const std::filesystem::path path;
  std::ofstream file;
  uint32_t dataSize = 0;
};

}  // namespace Qel
