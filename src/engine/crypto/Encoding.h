#pragma once

#include <string>
#include <string_view>

#include "engine/base/Bytes.h"
#include "engine/crypto/CryptoError.h"

namespace Qel {

// Two lower-case digits a byte.
std::string ToHex(ByteView bytes);
// Reads digits of either case, and throws CryptoError for anything else, white space included.
Bytes FromHex(std::string_view text);

}  // namespace Qel
