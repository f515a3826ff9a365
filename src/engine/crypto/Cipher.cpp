/*
 * Runs AES through OpenSSL's EVP interface and derives keys from passwords. Both directions go
 * through Transform, which appends its result to the buffer it is given. The password functions
 * put a random salt and IV before the ciphertext, and read them back from there to derive the same
 * key again. Check turns OpenSSL's failure codes into CryptoError.
 */
#include "engine/crypto/Cipher.h"

#include <limits>
#include <memory>

#include <fmt/format.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

namespace Qel {
namespace {

// A file doesn't store these three values, so a change to one of them makes existing files
// unreadable.
constexpr size_t SaltSize = 16;
constexpr size_t PasswordKeySize = 16;
constexpr int PasswordIterations = 1000;

enum class Direction { Decrypt = 0, Encrypt = 1 };

void Check(int result, const char* failure) {
  if (result == 1) return;
  ERR_clear_error();  // The error queue is per thread, and a TLS connection would take our error for its own.
  throw CryptoError(failure);
}

// OpenSSL counts in int. The spare block keeps the output's length in range too, as padding adds
// up to 16 bytes.
int Length(size_t size) {
  if (size > std::numeric_limits<int>::max() - AesBlockSize) throw CryptoError("too many bytes for the cipher");
  return static_cast<int>(size);
}

// EVP_CipherInit_ex isn't told the key's length and reads what the cipher needs, so the two must
// match.
const EVP_CIPHER* CipherFor(ByteView key) {
  switch (key.size()) {
    case 16: return EVP_aes_128_cbc();
    case 24: return EVP_aes_192_cbc();
    case 32: return EVP_aes_256_cbc();
    default: throw CryptoError(fmt::format("an AES key has 16, 24 or 32 bytes, not {}", key.size()));
  }
}

Bytes Transform(Direction direction, ByteView input, ByteView key, ByteView iv, Bytes output) {
  if (iv.size() != AesBlockSize) throw CryptoError(fmt::format("an AES IV has 16 bytes, not {}", iv.size()));
  const int inputLength = Length(input.size());
  const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> context(EVP_CIPHER_CTX_new(),
                                                                                EVP_CIPHER_CTX_free);
  if (!context) throw std::bad_alloc();
  Check(EVP_CipherInit_ex(context.get(), CipherFor(key), nullptr, key.data(), iv.data(), static_cast<int>(direction)),
        "the cipher could not be set up");

  const size_t start = output.size();
  // Padding adds 1 to 16 bytes. A 32-byte header and 20 bytes of plaintext make 68 here; body and
  // tail become 16 each, and the last resize cuts the result to 64.
  output.resize(start + input.size() + AesBlockSize);
  int body = 0;
  int tail = 0;
  Check(EVP_CipherUpdate(context.get(), &output[start], &body, input.data(), inputLength), "the cipher failed");
  Check(EVP_CipherFinal_ex(context.get(), &output[start + body], &tail), "wrong key or damaged ciphertext");
  output.resize(start + body + tail);
  return output;
}

}  // namespace

Bytes SecureRandomBytes(size_t count) {
  Bytes bytes(count);
  Check(RAND_bytes(bytes.data(), Length(count)), "the system has no random bytes");
  return bytes;
}

Bytes DeriveKey(std::string_view password, ByteView salt, int iterations, size_t keySize) {
  Bytes key(keySize);
  Check(PKCS5_PBKDF2_HMAC_SHA1(password.data(), Length(password.size()), salt.data(), Length(salt.size()), iterations,
                               Length(keySize), key.data()),
        "no key could be derived");
  return key;
}

Bytes AesEncrypt(ByteView plain, ByteView key, ByteView iv, Bytes header) {
  return Transform(Direction::Encrypt, plain, key, iv, std::move(header));
}

Bytes AesDecrypt(ByteView cipher, ByteView key, ByteView iv) {
  return Transform(Direction::Decrypt, cipher, key, iv, {});
}

Bytes EncryptWithPassword(ByteView plain, std::string_view password) {
  const Bytes header = SecureRandomBytes(SaltSize + AesBlockSize);
  const Bytes key = DeriveKey(password, ByteView(header).first(SaltSize), PasswordIterations, PasswordKeySize);
  // The header is copied, so the view of its IV stays valid while Transform enlarges the copy.
  return AesEncrypt(plain, key, ByteView(header).subspan(SaltSize), header);
}

Bytes DecryptWithPassword(ByteView file, std::string_view password) {
  // Exactly 32 bytes pass here but fail in Transform, because padded ciphertext has at least one
  // block.
  if (file.size() < SaltSize + AesBlockSize) throw CryptoError("the file ends before its ciphertext begins");
  const Bytes key = DeriveKey(password, file.first(SaltSize), PasswordIterations, PasswordKeySize);
  return AesDecrypt(file.subspan(SaltSize + AesBlockSize), key, file.subspan(SaltSize, AesBlockSize));
}

}  // namespace Qel
