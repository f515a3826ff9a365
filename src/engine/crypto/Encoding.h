#pragma once

#include <string>
#include <string_view>

#include "engine/base/Bytes.h"
#include "engine/crypto/CryptoError.h"

// Bytes as text. The readers throw CryptoError for anything but the exact form, white space included.
namespace Qel {

// Two lower-case digits a byte; either case is read.
std::string ToHex(ByteView bytes);
Bytes FromHex(std::string_view text);

// The standard alphabet, padded with '='.
std::string ToBase64(ByteView bytes);
Bytes FromBase64(std::string_view text);

}  // namespace Qel
