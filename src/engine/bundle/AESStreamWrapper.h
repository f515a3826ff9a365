#pragma once

#include "engine/base/Bytes.h"
#include "engine/crypto/CryptoError.h"

// The download format of catalogues and encrypted bundles: one unused byte, a 16-byte IV, and the payload encrypted
// with AES-CBC. Both functions are thread-safe and throw CryptoError.
namespace Qel::AESStreamWrapper {

// The IV follows from the key and the payload, so that packing gives the same bytes every time.
Bytes Write(ByteView payload, ByteView key);
Bytes Read(ByteView stream, ByteView key);

}  // namespace Qel::AESStreamWrapper
