#pragma once

#include <cstddef>
#include <string_view>

#include "engine/base/Bytes.h"
#include "engine/crypto/CryptoError.h"

// AES in CBC mode with PKCS#7 padding, and key derivation. All functions are thread-safe and throw CryptoError. Nothing
// here authenticates: about one wrong key in 256 decrypts to garbage, which the caller must reject.
namespace Qel {

constexpr size_t AesBlockSize = 16;

// From the system's generator: fit for keys, salts and tokens.
Bytes SecureRandomBytes(size_t count);

// PBKDF2 with HMAC-SHA1.
Bytes DeriveKey(std::string_view password, ByteView salt, int iterations, size_t keySize);

// `key` has 16, 24 or 32 bytes, `iv` one block. The ciphertext is appended to `header`, which spares a file format
// the copy.
Bytes AesEncrypt(ByteView plain, ByteView key, ByteView iv, Bytes header = {});
Bytes AesDecrypt(ByteView cipher, ByteView key, ByteView iv);

// The form of the files on the device: a fresh salt and a fresh IV of 16 bytes each, then the ciphertext under the
// 16-byte key that 1000 iterations derive from the password and that salt.
Bytes EncryptWithPassword(ByteView plain, std::string_view password);
Bytes DecryptWithPassword(ByteView file, std::string_view password);

}  // namespace Qel
