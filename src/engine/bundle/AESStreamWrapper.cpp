/*
 * Puts a short header with the IV before an AES payload, and takes both apart again. Write and
 * Read share the key check and the position of the IV, so the two must change together.
 */
#include "engine/bundle/AESStreamWrapper.h"

#include "engine/crypto/Cipher.h"
#include "engine/crypto/Digest.h"

namespace Qel::AESStreamWrapper {
namespace {

constexpr uint8_t DummyHeader = 7;
constexpr size_t HeaderSize = sizeof(DummyHeader) + AesBlockSize;

void CheckKey(ByteView key) {
  if (key.size() < AesBlockSize) throw CryptoError("key");
}

ByteView IvOf(ByteView stream) { return stream.subspan(sizeof(DummyHeader), AesBlockSize); }

}  // namespace

Bytes Write(ByteView payload, ByteView key) {
  CheckKey(key);
  // The seed depends on both key and payload, so a changed payload gets another IV under the same
  // key.
  const Sha256Digest seed = Sha256(AsBytes(Sha256Hex(key) + Sha256Hex(payload)));
  Bytes header{DummyHeader};
  header.insert(header.end(), seed.begin(), seed.begin() + AesBlockSize);
  return AesEncrypt(payload, key, IvOf(header), header);
}

Bytes Read(ByteView stream, ByteView key) {
  CheckKey(key);
  // This must come before IvOf, which cuts 16 bytes out of the stream without a check of its own.
  if (stream.size() < HeaderSize) throw CryptoError("Stream has invalid IV header.");
  return AesDecrypt(stream.subspan(HeaderSize), key, IvOf(stream));
}

}  // namespace Qel::AESStreamWrapper
