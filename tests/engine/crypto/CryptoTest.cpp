/*
 * Checks the ciphers, digests and codings against published vectors and by going there and back,
 * and makes sure that wrong sizes, bad padding and cut data end in a CryptoError.
 */
#include <gtest/gtest.h>

#include "engine/crypto/Cipher.h"
#include "engine/crypto/Deflate.h"
#include "engine/crypto/Digest.h"
#include "engine/crypto/Encoding.h"

namespace Qel {
namespace {

TEST(Cipher, GivesTheFirstBlocksOfTheNistVectorsAndPadsWithAWholeBlock) {
  const Bytes plain = FromHex("6bc1bee22e409f96e93d7e117393172a");
  const Bytes iv = FromHex("000102030405060708090a0b0c0d0e0f");
  const std::pair<const char*, const char*> cases[] = {
      {"2b7e151628aed2a6abf7158809cf4f3c", "7649abac8119b246cee98e9b12e9197d"},
      {"8e73b0f7da0e6452c810f32b809079e562f8ead2522c6b7b", "4f021db243bc633d7178183a9fa071e8"},
      {"603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4", "f58c4c04d6e5f1ba779eabfb5f7bfbd6"},
  };
  for (const auto& [key, firstBlock] : cases) {
    // The text fills one block exactly, so padding adds a second; the vectors have no padding, so
    // just the first block is compared with them.
    const Bytes cipher = AesEncrypt(plain, FromHex(key), iv);
    ASSERT_EQ(cipher.size(), 2 * AesBlockSize);
    EXPECT_EQ(ToHex(ByteView(cipher).first(AesBlockSize)), firstBlock);
    EXPECT_EQ(AesDecrypt(cipher, FromHex(key), iv), plain);
  }
}

TEST(Cipher, RefusesWrongSizesAndBadPadding) {
  const Bytes block(AesBlockSize);
  EXPECT_THROW(AesEncrypt(block, Bytes(20), block), CryptoError);
  EXPECT_THROW(AesEncrypt(block, block, Bytes(15)), CryptoError);
  // 15 and 17 bytes are no whole blocks, 0 has not even the padding, and 16 fails at the padding
  // once decrypted.
  for (const size_t size : {0, 15, 16, 17}) EXPECT_THROW(AesDecrypt(Bytes(size), block, block), CryptoError) << size;
}

TEST(Cipher, DerivesTheKeyOfRfc6070) {
  EXPECT_EQ(ToHex(DeriveKey("password", AsBytes("salt"), 4096, 20)), "4b26e5f19ecd8cad1b1bff6b7839d8b12183b633");
}

TEST(Cipher, PasswordFilesHoldSaltThenIvThenCiphertext) {
  for (const std::string_view text : {"", "seventeen letters"}) {
    const Bytes file = EncryptWithPassword(AsBytes(text), "secret");
    const ByteView view = file;
    // Built by hand from the layout: 16 bytes of salt, 16 of IV, then the ciphertext. The
    // iteration count of 1000 and the key size aren't in the file, so changing them would make
    // existing files unreadable.
    const Bytes key = DeriveKey("secret", view.first(16), 1000, 16);
    EXPECT_EQ(AsText(AesDecrypt(view.subspan(32), key, view.subspan(16, 16))), text);
    EXPECT_EQ(AsText(DecryptWithPassword(file, "secret")), text);
    // Encrypting again gives other bytes even with the same text and password.
    EXPECT_NE(EncryptWithPassword(AsBytes(text), "secret"), file);
    EXPECT_THROW(DecryptWithPassword(view.first(31), "secret"), CryptoError);
    // A byte less leaves a broken last block.
    EXPECT_THROW(DecryptWithPassword(view.first(view.size() - 1), "secret"), CryptoError);
  }
}

TEST(Digest, GivesTheKnownAnswers) {
  EXPECT_EQ(Sha256Hex(AsBytes("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  EXPECT_EQ(Sha256Hex({}), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
  EXPECT_EQ(Crc32(AsBytes("123456789")), 0xCBF43926);
  // Passing the last result on continues the checksum over the next piece, and an empty piece
  // changes nothing.
  EXPECT_EQ(Crc32({}, Crc32(AsBytes("6789"), Crc32(AsBytes("12345")))), 0xCBF43926);
}

TEST(Encoding, ReadsEitherCaseAndRefusesWhatIsNoPairOfDigits) {
  EXPECT_EQ(ToHex(FromHex("00Ff7a")), "00ff7a");
  for (const char* bad : {"f", "fg", "\xFF\xFF"}) EXPECT_THROW(FromHex(bad), CryptoError) << bad;
}

TEST(Deflate, ReadsARawStreamUpToItsLimit) {
  EXPECT_EQ(AsText(Inflate(FromHex("cb48cdc9c90700"), 5)), "hello");
  EXPECT_EQ(Inflate(Deflate({}), 0), Bytes());

  const Bytes plain(100'000, 'x');
  const Bytes compressed = Deflate(plain);
  EXPECT_LT(compressed.size(), 200);
  EXPECT_EQ(Inflate(compressed, plain.size()), plain);
  // The limit is on the unpacked size: 100,000 bytes pass at exactly 100,000 and fail one below.
  EXPECT_THROW(Inflate(compressed, plain.size() - 1), CryptoError);
  EXPECT_THROW(Inflate(ByteView(compressed).first(compressed.size() - 1), plain.size()), CryptoError);
  EXPECT_THROW(Inflate({}, 10), CryptoError);
  EXPECT_THROW(Inflate(FromHex("ffff"), 10), CryptoError);
}

}  // namespace
}  // namespace Qel
