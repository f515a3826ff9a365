/*
 * Feeds each input to the catalog reader in three forms: as a bare record, as compressed data
 * inside a valid encrypted stream, and as a finished file, so that the inner layers are reached
 * too.
 */
#include <cstdlib>

#include "engine/bundle/AESStreamWrapper.h"
#include "engine/bundle/AssetCatalog.h"

namespace Qel {
namespace {

const ByteView key = AsBytes("sixteen  letters");

void AsRecord(ByteView input) {
  const AssetCatalog catalog = AssetCatalog::Parse(input);
  catalog.Check();
  // A catalog that passes Check must survive writing and reading unchanged.
  if (AssetCatalog::FromFile(catalog.ToFile(key), key) != catalog) std::abort();
}

void AsDeflateStream(ByteView input) { AssetCatalog::FromFile(AESStreamWrapper::Write(input, key), key); }

void AsFile(ByteView input) { AssetCatalog::FromFile(input, key); }

}  // namespace
}  // namespace Qel

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  for (const auto read : {Qel::AsRecord, Qel::AsDeflateStream, Qel::AsFile}) {
    try {
      read({data, size});
    } catch (const Qel::CatalogError&) {
    } catch (const Qel::CryptoError&) {
    }
  }
  return 0;
}
