#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "engine/base/Bytes.h"

namespace Qel {

using Sha256Digest = std::array<uint8_t, 32>;

Sha256Digest Sha256(ByteView bytes);
// The same as 64 lower-case hexadecimal digits.
std::string Sha256Hex(ByteView bytes);

// The checksum of zip and PNG. To go on over further bytes, pass the result so far as `previous`.
uint32_t Crc32(ByteView bytes, uint32_t previous = 0);

}  // namespace Qel
