/*
 * Pins the packet codec's bits and the value behaviour of Shared records. Whole and Delta write a
 * field, read or merge it back, and return the bits as text, which the tests compare with literals
 * and Packed numbers. The Shared tests then follow records through copying, refilling and the
 * pools they return to. Those pools outlive a single handle, so the order of releasing, editing
 * and ClearPools matters there.
 */
#include <gtest/gtest.h>

#include "battle/protocol/fields/Codec.h"
#include "battle/protocol/records/KeyInput.h"
#include "battle/protocol/records/StatusEffect.h"
#include "battle/protocol/records/UserData.h"
#include "engine/crypto/Encoding.h"

namespace Qel::Packet {
namespace {

// In the order of the stream.
std::string BitsOf(BitWriter& writer) {
  // Written() holds whole bytes, so reading stops at BitCount() to leave out the padding of the
  // last one.
  BitReader reader(writer.Written());
  std::string bits;
  while (bits.size() < writer.BitCount()) bits += reader.ReadBit() ? '1' : '0';
  return bits;
}

// Lets an expected string name a number without spelling out its packed bits.
std::string Packed(int value) {
  BitWriter writer;
  writer.WritePacked(value);
  return BitsOf(writer);
}

// Also checks that it reads back.
template <class Field>
std::string Whole(const Field& field) {
  BitWriter writer;
  Write(writer, field);
  BitReader reader(writer.Written());
  Field read{};
  Read(reader, read);
  EXPECT_TRUE(read == field);
  return BitsOf(writer);
}

// Also checks that it merges.
template <class Field>
std::string Delta(Field baseline, const Field& current) {
  // `baseline` is a copy, so merging into it leaves the caller's value alone.
  BitWriter writer;
  WriteDelta(writer, baseline, current);
  BitReader reader(writer.Written());
  MergeDelta(reader, baseline);
  EXPECT_TRUE(baseline == current);
  // Equal values alone would not show that the merge took too few or too many bits, which would
  // shift whatever follows in a stream.
  EXPECT_EQ(writer.Written().size() * 8 - reader.BitsLeft(), writer.BitCount());
  return BitsOf(writer);
}

TEST(Codec, WritesAVectorAndItsDelta) {
  BitWriter writer;
  // A zero coordinate takes one bit and another takes 17, a flag and a half, so 17 + 1 + 17 = 35
  // bits fill five bytes.
  WriteBody(writer, Pack(Qel::Vec3(1, 0, -2)));
  EXPECT_EQ(ToHex(writer.Written()), "0178040006");
  writer.Clear();
  WriteDelta<Maybe<Vec3>>(writer, Pack(Qel::Vec3(1, 2, 3)), Pack(Qel::Vec3(1, 2, 4)));
  EXPECT_EQ(ToHex(writer.Written()), "138008");
}

TEST(Codec, AbsentIsNotEmpty) {
  EXPECT_EQ(Whole(Text()), "0");
  EXPECT_EQ(Whole(Text("")), "1" + Packed(0));
  // A delta begins with a bit for "changed", and a second one tells whether a value is there: "10"
  // is a change to absent, "11" a change to what follows.
  EXPECT_EQ(Delta<Text>("a", {}), "10");
  EXPECT_EQ(Delta<Text>({}, ""), "11" + Packed(0));
  EXPECT_EQ(Whole(List<Text>{std::nullopt, ""}), "1" + Packed(2) + "01" + Packed(0));

  EXPECT_EQ(Whole(Maybe<Vec3>()), "0");
  EXPECT_EQ(Whole(Maybe(Vec3{})), "1000");
  EXPECT_EQ(Delta<Maybe<Vec3>>({}, Vec3{}), "11000");
  EXPECT_EQ(Delta<Maybe<Vec3>>(Vec3{}, {}), "10");
  EXPECT_EQ(Delta<Maybe<Vec3>>({}, {}), "0");
  EXPECT_EQ(Delta<Shared<RevolverData>>({}, RevolverData{}), "11000");
  // The two records are made separately, so "0" shows that contents are compared, not addresses.
  EXPECT_EQ(Delta<Shared<RevolverData>>(RevolverData{{1}}, RevolverData{{1}}), "0");
}

TEST(Codec, MinusZeroIsLostInAFloatAndKeptInAHalf) {
  // Whole's own comparison cannot notice the loss, since -0.0f == 0.0f; the bits do. In the half
  // below, the sign is the last of the 16 bits.
  EXPECT_EQ(Whole(-0.0f), "0");
  EXPECT_EQ(Delta(0.0f, -0.0f), "0");
  EXPECT_EQ(Whole(Half::From(-0.0f)), "10000000000000001");
}

TEST(Codec, DiffsListsByPosition) {
  // After the new length comes one bit per entry. Entries beyond the old end are compared with
  // zero, so the new 0 costs a single bit and just the 7 is written out.
  EXPECT_EQ(Delta<List<int32_t>>({5}, {5, 0, 7}), "1" + Packed(3) + "001" + Packed(7));
  EXPECT_EQ(Delta<List<int32_t>>({5, 6}, {0, 6}), "1" + Packed(2) + "1" + Packed(0) + "0");
  EXPECT_EQ(Delta<List<int32_t>>({-1}, {}), "1" + Packed(0));
  EXPECT_EQ(Delta<List<bool>>({true, false}, {true, false}), "0");
  // Bools are sent as their values: "110" is the new list, whereas marks of change would read
  // "011".
  EXPECT_EQ(Delta<List<bool>>({true, false, true}, {true, true, false}), "1" + Packed(3) + "110");

  using Teams = List<Shared<TeamInfo>>;
  const Teams three = {TeamInfo{1}, TeamInfo{2}, TeamInfo{3}};
  EXPECT_EQ(Delta(three, {TeamInfo{1}}), "1" + Packed(1) + "0");
  // The first entry changes to absent, "10"; the next two are unchanged; the added one is absent
  // like the default it is compared with.
  EXPECT_EQ(Delta(three, {{}, TeamInfo{2}, TeamInfo{3}, {}}), "1" + Packed(4) + "10000");
}

TEST(Codec, FindsAChangeAfterAnyRunOfUnchangedEntries) {
  const List<int32_t> baseline(200, 1);
  // Puts the change behind runs of 0 to 199 equal entries. The checks are inside Delta, so its
  // result is not needed.
  for (size_t index = 0; index < baseline.size(); ++index) {
    List<int32_t> current = baseline;
    current[index] = 2;
    Delta(baseline, current);
  }
}

TEST(Codec, AChangedRecordCarriesItsBoolsWhetherTheyFlippedOrNot) {
  using Effect = Shared<StatusEffect>;
  // `enable` flips here and stays set in the next pair, yet both strings carry its 1 before the
  // last three zeros.
  EXPECT_EQ(Delta<Effect>(StatusEffect{}, StatusEffect{.enable = true}), "110000001000");
  EXPECT_EQ(Delta<Effect>(StatusEffect{.enable = true}, StatusEffect{.createId = 1, .enable = true}),
            "1101" + Packed(1) + "00001000");
}

TEST(Shared, ACopyIsAValue) {
  const Shared<UserData> original = UserData{.revolverData = RevolverData{{1, 2}}};
  Shared<UserData> copy = original;
  EXPECT_EQ(&*copy, &*original);
  // Copies share one record until Edit gives the copy its own, here at both levels, so the
  // original keeps its 1.
  copy.Edit().revolverData.Edit().ids[0] = 9;
  EXPECT_EQ(original->revolverData->ids[0], 1);
  EXPECT_THROW((void)copy->characterData->partsIds, PacketError);
  EXPECT_THROW((void)copy->teamInfo->teamId, PacketError);
}

TEST(Shared, RefillKeepsAnEqualRecord) {
  Shared<RevolverData> cards = RevolverData{{1}};
  const Shared<RevolverData> before = cards;
  // Refill hands over an empty record. If the result equals the old one, the old record stays,
  // address included.
  EXPECT_EQ(&*cards.Refill([](RevolverData& fresh) { fresh.ids.push_back(1); }), &*before);
  EXPECT_EQ(cards.Refill([](RevolverData& fresh) { fresh.ids.push_back(2); })->ids, List<int32_t>{2});
}

TEST(Shared, ARecordFromThePoolIsClearedButKeepsItsMemory) {
  const Shared<RevolverData> kept = RevolverData{{7}};
  // The temporary ends with this statement, and its record goes to the pool with room for 100
  // entries, where the next Edit finds it.
  Shared<RevolverData>().Edit().ids.resize(100);
  Shared<RevolverData> reused;
  EXPECT_TRUE(reused.Edit().ids.empty());
  EXPECT_GE(reused->ids.capacity(), 100u);
  reused = {};
  // Frees the record that `reused` has just given back, while the one `kept` still holds is
  // untouched.
  ClearPools();
  EXPECT_EQ(reused.Edit().ids.capacity(), 0u);
  EXPECT_EQ(kept->ids[0], 7);
}

TEST(Shared, ClearingThePoolsFreesWhatWaitingRecordsHold) {
  struct Inner {
    List<int32_t> ids;
  };
  struct Outer {
    Shared<Inner> inner;
  };
  {
    Shared<Inner> inner;  // first, so that its pool is cleared first
    inner.Edit().ids.resize(100);
    // The waiting Outer still holds `inner`, and once the block ends nothing else does. Its record
    // is therefore released while the pools are being cleared, after its own pool's turn, and must
    // be freed even so.
    Shared<Outer>().Edit().inner = inner;
  }
  ClearPools();
  EXPECT_EQ(Shared<Inner>().Edit().ids.capacity(), 0u);
}

}  // namespace
}  // namespace Qel::Packet
