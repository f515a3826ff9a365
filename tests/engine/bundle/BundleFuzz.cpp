/*
 * Feeds arbitrary bytes behind a fixed start to the bundle reader and ends the run if Find
 * disagrees with the listed items; BundleError and CryptoError are fair answers.
 */
#include <cstdlib>

#include "engine/bundle/Bundle.h"
#include "engine/crypto/CryptoError.h"
#include "engine/crypto/Digest.h"

// The checksum is made to fit, as an attacker would make it.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace Qel;
  Bytes file = ToBytes("QBN1");
  file.insert(file.end(), data, data + size);
  try {
    const Bundle::Shared bundle = Bundle::FromBytes(file, Crc32(file));
    for (const Bundle::Item& item : bundle->Items()) {
      // value() throws for a name that isn't found, and nothing here catches that.
      if (ToBytes(bundle->Find(item.name).value()) != ToBytes(item.bytes)) std::abort();
    }
    bundle->Unwrap(AsBytes("sixteen  letters"), 0);
  } catch (const BundleError&) {
  } catch (const CryptoError&) {
  }
  return 0;
}
