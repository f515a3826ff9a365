#include <limits>

#include <gtest/gtest.h>

#include "battle/protocol/stream/BitReader.h"
#include "battle/protocol/stream/BitWriter.h"
#include "engine/base/Random.h"
#include "engine/crypto/Encoding.h"

namespace Qel::Packet {
namespace {

TEST(BitStream, PacksLowestBitFirst) {
  BitWriter writer;
  writer.WriteBit(true);
  writer.WriteBits(5, 3);
  writer.WriteBits(0x2AB, 10);
  EXPECT_EQ(ToHex(writer.Written()), "bb2a");
}

TEST(BitStream, ReadsBackAnyWidthAtAnyPositionAlsoFromAReusedWriter) {
  Random random;
  BitWriter writer;
  for (int round = 0; round < 50; ++round) {
    writer.Clear();
    std::vector<std::pair<uint64_t, uint32_t>> values(random.Range(1, 100));
    for (auto& [value, count] : values) {
      count = random.Range(1, BitReader::MaxBits + 1);
      value = (uint64_t{random.Next()} << 32 | random.Next()) >> (64 - count);
      writer.WriteBits(value, count);
      for (uint32_t zeros = 0; zeros < count * 3; ++zeros) writer.WriteBit(false);
    }
    const Bytes bytes = ToBytes(writer.Written());
    BitReader reader(bytes);
    for (const auto& [value, count] : values) {
      ASSERT_EQ(reader.ReadBits(count), value);
      for (int zeros = 0; zeros < 3; ++zeros) ASSERT_EQ(reader.ReadBits(count), 0u);
    }
    EXPECT_THROW(reader.ReadBits(8), PacketError);
  }
}

TEST(BitStream, PacksIntegers) {
  const std::pair<int64_t, std::string> cases[] = {{0, "00"},
                                                   {-1, "01"},
                                                   {63, "7e"},
                                                   {-64, "7f"},
                                                   {64, "8001"},
                                                   {-65, "8101"},
                                                   {300, "d804"},
                                                   {INT32_MAX, "feffffff0f"},
                                                   {INT32_MIN, "ffffffff0f"},
                                                   {INT64_MAX, "feffffffffffffffff01"},
                                                   {INT64_MIN, "ffffffffffffffffff01"}};
  for (const auto& [value, hex] : cases) {
    BitWriter writer;
    writer.WritePacked(value);
    EXPECT_EQ(ToHex(writer.Written()), hex);
    EXPECT_EQ(BitReader(FromHex(hex)).ReadPacked<int64_t>(), value);
    if (std::in_range<int32_t>(value)) EXPECT_EQ(BitReader(FromHex(hex)).ReadPacked<int32_t>(), value);
  }
  EXPECT_EQ(BitReader(FromHex("ffffffffff")).ReadPacked<int32_t>(), INT32_MIN);
}

TEST(BitStream, CarriesTexts) {
  BitWriter writer;
  writer.WriteString("é");
  EXPECT_EQ(ToHex(writer.Written()), "04c3a9");
  EXPECT_EQ(BitReader(FromHex("04c3a9")).ReadString(), "é");
  EXPECT_EQ(BitReader(FromHex("01")).ReadString(), "") << "a negative length";
  EXPECT_EQ(BitReader(FromHex("0441c3")).ReadString(), "A\uFFFD");
  EXPECT_THROW(BitReader(FromHex("feffffff0f41")).ReadString(), PacketError);
}

TEST(BitStream, RefusesToWriteWhatNobodyMayRead) {
  BitWriter writer;
  EXPECT_THROW(writer.WriteCount(MaxListLength + 1), std::length_error);
  EXPECT_THROW((writer.WriteString(std::string(MaxFrameBytes, 'x')), writer.Written()), std::length_error);
  writer.Clear();
  writer.WritePacked(1);
  EXPECT_EQ(ToHex(writer.Written()), "02");
}

TEST(Half, RoundsTiesAwayFromZeroAndOverflowsToInfinity) {
  const std::pair<float, uint16_t> cases[] = {
      {1.0f, 0x3C00},         {-1.0f, 0xBC00},    {0.5f, 0x3800},   {65504.0f, 0x7BFF},
      {65519.0f, 0x7BFF},     {65520.0f, 0x7C00}, {-1e30f, 0xFC00}, {0x1p-14f, 0x0400},
      {0x1p-24f, 0x0001},     {0x1p-25f, 0x0001}, {0x1.fp-26f, 0},  {-0.0f, 0x8000},
      {1 + 0x1p-11f, 0x3C01}, {INFINITY, 0x7C00}, {NAN, 0x7E00},    {std::bit_cast<float>(0x7F800001u), 0x7C00}};
  for (const auto& [value, bits] : cases) EXPECT_EQ(Half::From(value).bits, bits) << value;
}

TEST(Half, BecomesAFloatExactly) {
  for (uint32_t bits = 0; bits <= UINT16_MAX; ++bits) {
    const Half half{static_cast<uint16_t>(bits)};
    ASSERT_EQ(half.IsNaN(), std::isnan(half.ToFloat())) << bits;
    ASSERT_EQ(half.IsFinite(), std::isfinite(half.ToFloat())) << bits;
    if (!half.IsNaN()) ASSERT_EQ(Half::From(half.ToFloat()).bits, bits);
  }
}

}  // namespace
}  // namespace Qel::Packet
