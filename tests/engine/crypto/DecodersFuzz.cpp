/*
 * Feeds arbitrary bytes to the decoders, which may refuse with a CryptoError, and ends the run if
 * output is too large or a round trip changes the input.
 */
#include <cstdlib>

#include "engine/crypto/Cipher.h"
#include "engine/crypto/Deflate.h"
#include "engine/crypto/Encoding.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  constexpr size_t limit = 1000;
  const ByteView input(data, size);
  const auto mayRefuse = [](auto decode) {
    try {
      if (decode().size() > limit * 10) std::abort();
    } catch (const CryptoError&) {
    }
  };
  if (size > limit) return 0;
  mayRefuse([&] { return Inflate(input, limit); });
  mayRefuse([&] { return FromHex(AsText(input)); });
  mayRefuse([&] { return AesDecrypt(input, Bytes(AesBlockSize), Bytes(AesBlockSize)); });
  // Here size is the exact limit, which Inflate must still accept.
  if (FromHex(ToHex(input)) != ToBytes(input) || Inflate(Deflate(input), size) != ToBytes(input)) std::abort();
  return 0;
}
