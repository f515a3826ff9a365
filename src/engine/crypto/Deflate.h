#pragma once

#include <cstddef>

#include "engine/base/Bytes.h"
#include "engine/crypto/CryptoError.h"

// Raw Deflate streams: no zlib or gzip header, no checksum.
namespace Qel {

Bytes Deflate(ByteView plain);
// Throws CryptoError for a damaged or cut stream, and for one that holds more than `maxSize` bytes. What follows the
// stream's end is ignored.
Bytes Inflate(ByteView compressed, size_t maxSize);

}  // namespace Qel
