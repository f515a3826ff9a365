/*
 * Checks that bundles, encrypted streams and the asset catalog can be written and read back, and
 * that damaged or contradictory input is refused. The tests share one 16-byte key and one small
 * bundle. Layouts are checked by exact sizes and by taking a file apart by hand, so a mistake made
 * alike in writing and reading still shows.
 */
#include "engine/bundle/AESStreamWrapper.h"
#include "engine/bundle/AssetCatalog.h"
#include "engine/bundle/Bundle.h"
#include "engine/crypto/Cipher.h"
#include "engine/crypto/Deflate.h"
#include "engine/crypto/Digest.h"
#include "engine/crypto/Encoding.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

const Bytes key = ToBytes("sixteen  letters");
const Bytes file = Bundle::Write({{"a", ToBytes("one")}, {"empty", {}}, {"z/b", ToBytes("two")}});

TEST(Bundle, AMappedFileIsReadInPlaceAndOutlastsItsRemoval) {
  // The temporary folder object is gone after this statement, so the reads below don't rest on the
  // file still being there.
  const Bundle::Shared bundle = Bundle::Map(TemporaryFolder().Write("x", AsText(file)), Crc32(file));
  EXPECT_EQ(AsText(*bundle->Find("z/b")), "two");
  EXPECT_EQ(reinterpret_cast<uintptr_t>(bundle->Find("z/b")->data()) % 16, 0u);
  EXPECT_TRUE(bundle->Find("empty")->empty());
  EXPECT_FALSE(bundle->Find("z"));
}

TEST(Bundle, EveryCutIsRefusedEvenWithItsOwnChecksum) {
  for (size_t size = 0; size < file.size(); ++size) {
    // Each cut comes with its own matching checksum, so something other than the checksum must
    // refuse it.
    const ByteView cut = ByteView(file).first(size);
    EXPECT_THROW(Bundle::Check(cut, Crc32(cut)), BundleError) << size;
  }
}

TEST(Bundle, AWrapperIsCheckedAgainstTheBundleInside) {
  const Bytes wrapped = Bundle::Wrap(file, key);
  const Bundle::Shared wrapper = Bundle::FromBytes(wrapped, Crc32(wrapped));
  EXPECT_EQ(AsText(*wrapper->Unwrap(key, Crc32(file))->Find("a")), "one");
  // The checksum asked for is that of the inner bundle, so the wrapper's own doesn't do.
  EXPECT_THROW(wrapper->Unwrap(key, Crc32(wrapped)), BundleError);
}

TEST(AESStreamWrapper, HasAHeaderByteThatMeansNothingAndThenTheIv) {
  // 1 header byte + 16 of IV + 16 of padding = 33. A 16-byte text gets a whole block of padding as
  // well: 1 + 16 + 32 = 49.
  EXPECT_EQ(AESStreamWrapper::Write({}, key).size(), 33u);
  Bytes stream = AESStreamWrapper::Write(key, key);
  EXPECT_EQ(stream.size(), 49u);
  EXPECT_EQ(std::exchange(stream[0], 99), 7);
  EXPECT_EQ(AESStreamWrapper::Read(stream, key), key);
  // 16 bytes are one too few for the header byte and the IV.
  EXPECT_THAT([&] { AESStreamWrapper::Read(key, key); }, ThrowsMessage<CryptoError>("Stream has invalid IV header."));
  EXPECT_THAT([&] { AESStreamWrapper::Read(stream, ByteView(key).first(15)); }, ThrowsMessage<CryptoError>("key"));
}

TEST(AssetCatalog, TheFileIsTheRecordDeflatedAndEncrypted) {
  const AssetCatalog catalog{{{"n", {"a"}, {"n"}, 1, "f", 2, true, true, 3}}, "k"};
  const Bytes written = catalog.ToFile(key);
  const ByteView view = written;
  const Bytes record = Inflate(AesDecrypt(view.subspan(17), key, view.subspan(1, 16)), 100);
  EXPECT_EQ(ToHex(record), "0a160a016e1201611a016e2001320166380240014801500312016b");
  EXPECT_EQ(AssetCatalog::FromFile(written, key), catalog);
  EXPECT_EQ(AssetCatalog::FromFile(AssetCatalog().ToFile(key), key), AssetCatalog());
}

TEST(AssetCatalog, RefusesWhatContradictsItselfOrCantNameAFile) {
  const std::pair<std::vector<AssetCatalogEntry>, const char*> cases[] = {
      {{{"a"}, {"a"}}, "two bundles"},
      {{{"a", {"x/S.scene"}}, {"b", {"y/S.scene"}}}, "two assets are named 'S'"},
      {{{"a", {}, {"b"}}}, "not listed"},
      {{{"x/../../a"}}, "outside"},
      {{{"/etc/passwd"}}, "outside"},
      {{{.name = "a", .hash = "../x"}}, "version"},
      {{{.name = "a", .size = -1}}, "bytes"},
  };
  for (const auto& [entries, reason] : cases) {
    EXPECT_THAT([&] { AssetCatalog{entries}.Check(); }, ThrowsMessage<CatalogError>(HasSubstr(reason)));
  }
}

}  // namespace
}  // namespace Qel
