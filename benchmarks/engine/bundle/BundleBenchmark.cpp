/*
 * Measures how fast an encrypted bundle is decrypted and opened, beside a floor of bare OpenSSL
 * and zlib calls on data of the same make. MakeBundle and the encryption run before the timed
 * loops. Both benchmarks count the requested size, not the slightly different size on hand, as
 * bytes processed, so their rates can be compared directly.
 */
#include <openssl/evp.h>
#include <zlib.h>

#include "benchmarks/support/Allocations.h"
#include "engine/bundle/Bundle.h"
#include "engine/crypto/Cipher.h"
#include "engine/crypto/Digest.h"

namespace Qel {
namespace {

constexpr int AssetCount = 64;
// Exactly 16 bytes, counting both spaces: AES-128 reads that many from the key pointer and again
// from the IV pointer.
const ByteView key = AsBytes("sixteen  letters");

Bytes MakeBundle(size_t size) {
  std::map<std::string, Bytes> assets;
  // For 256 KiB each of the 64 assets gets 4,096 bytes.
  for (int i = 0; i < AssetCount; ++i) assets[std::to_string(i)] = SecureRandomBytes(size / AssetCount);
  return Bundle::Write(assets);
}

// The same work without any of ours: a checksum, the cipher into memory that is at hand, a checksum.
void OpenSslAndZlibAlone(benchmark::State& state) {
  const Bytes cipher = AesEncrypt(MakeBundle(state.range()), key, key);
  Bytes plain(cipher.size());
  EVP_CIPHER_CTX* context = EVP_CIPHER_CTX_new();
  for (auto _ : state) {
    benchmark::DoNotOptimize(crc32_z(0, cipher.data(), cipher.size()));
    int body = 0;
    int tail = 0;
    // Initialising again in each pass restores the IV, while the context itself is allocated only
    // once.
    EVP_DecryptInit_ex(context, EVP_aes_128_cbc(), nullptr, key.data(), key.data());
    EVP_DecryptUpdate(context, plain.data(), &body, cipher.data(), static_cast<int>(cipher.size()));
    EVP_DecryptFinal_ex(context, plain.data() + body, &tail);
    // DecryptUpdate holds back the last block until DecryptFinal has removed its padding, so only
    // body + tail is the plain length.
    benchmark::DoNotOptimize(crc32_z(0, plain.data(), body + tail));
  }
  EVP_CIPHER_CTX_free(context);
  state.SetBytesProcessed(state.iterations() * state.range());
}
BENCHMARK(OpenSslAndZlibAlone)->Arg(256 << 10)->Arg(8 << 20);

void DecryptAndOpenABundle(benchmark::State& state) {
  const Bytes plain = MakeBundle(state.range());
  const Bytes wrapped = Bundle::Wrap(plain, key);
  const uint32_t originalCrc = Crc32(plain);
  const uint32_t crc = Crc32(wrapped);
  const Bundle::Shared wrapper = Bundle::FromBytes(wrapped, crc);
  for (auto _ : state) {
    Bundle::Check(wrapped, crc);  // what opening the wrapper costs
    benchmark::DoNotOptimize(wrapper->Unwrap(key, originalCrc));
  }
  state.SetBytesProcessed(state.iterations() * state.range());
}
BENCHMARK(DecryptAndOpenABundle)->Arg(256 << 10)->Arg(8 << 20);

}  // namespace
}  // namespace Qel
