/*
 * Computes SHA-256 with OpenSSL and CRC-32 with zlib, each in one call over the whole input.
 */
#include "engine/crypto/Digest.h"

#include <openssl/sha.h>
#include <zlib.h>

#include "engine/crypto/CryptoError.h"
#include "engine/crypto/Encoding.h"

namespace Qel {

Sha256Digest Sha256(ByteView bytes) {
  Sha256Digest digest;
  if (!SHA256(bytes.data(), bytes.size(), digest.data())) throw CryptoError("SHA-256 is not available");
  return digest;
}

std::string Sha256Hex(ByteView bytes) { return ToHex(Sha256(bytes)); }

uint32_t Crc32(ByteView bytes, uint32_t previous) {
  if (bytes.empty()) return previous;  // zlib would treat a null pointer as a reset
  // Unlike crc32, crc32_z takes a size_t, so long inputs need no splitting.
  return static_cast<uint32_t>(crc32_z(previous, bytes.data(), bytes.size()));
}

}  // namespace Qel
