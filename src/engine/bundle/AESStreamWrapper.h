#pragma once

#include "engine/base/Bytes.h"
#include "engine/crypto/CryptoError.h"

// The form in which catalogues and encrypted bundles travel: a byte that means nothing, an IV of 16 bytes, and the
// payload under AES-CBC. Any thread may call these; both throw CryptoError.
namespace Qel::AESStreamWrapper {

// The IV follows from the key and the payload, so that packing gives the same bytes every time.
Bytes Write(ByteView payload, ByteView key);
Bytes Read(ByteView stream, ByteView key);

}  // namespace Qel::AESStreamWrapper
