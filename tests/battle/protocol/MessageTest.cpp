#include <gmock/gmock.h>

#include "battle/protocol/JoinRefusal.h"
#include "battle/protocol/MessageUtility.h"
#include "battle/protocol/Messages.h"
#include "core/game/Character.h"
#include "engine/crypto/Encoding.h"
#include "tests/battle/protocol/FilledRecords.h"

namespace Qel::Packet {
namespace {

template <Message M>
Bytes FrameOf(const M& message) {
  BitWriter writer;
  return ToBytes(MessageUtility::Write(writer, message));
}

TEST(Messages, EachReadsBackAndNoPrefixOfItDoes) {
  ForEachMessage([]<class M>() {
    SCOPED_TRACE(static_cast<int>(M::Type));
    const Bytes frame = FrameOf(Filled<M>());
    EXPECT_EQ(MessageUtility::TypeOf(frame), M::Type);
    EXPECT_TRUE(*MessageUtility::Read<M>(frame) == Filled<M>());
    for (size_t size = 0; size < frame.size(); ++size) {
      EXPECT_THROW(MessageUtility::Read<M>(ToBytes(ByteView(frame).first(size))), PacketError);
    }
  });
}

// A field that starts as anything but zero would come back wrong from a 0 bit.
template <class Field>
void ExpectStartsAsZero(const Field& field) {
  if constexpr (AnyList<Field>) {
    ExpectStartsAsZero(typename Field::value_type{});
  } else if constexpr (NestedRecord<Field>) {
    ForEachField(
        []<class Inner>(const Inner& inner) {
          EXPECT_TRUE(inner == Inner{}) << typeid(Field).name();
          ExpectStartsAsZero(inner);
        },
        field.OrDefault());
  }
}

TEST(Messages, EveryFieldStartsAsZero) {
  ForEachMessage([]<class M>() { ExpectStartsAsZero(Shared<M>()); });
  ExpectStartsAsZero(Shared<WorldSnapshot>());
}

TEST(Messages, AFrameIsTheIdAndTheFields) {
  EXPECT_EQ(ToHex(FrameOf(JoinResponse{})), "0400");
  EXPECT_EQ(ToHex(FrameOf(LeaveResponse{})), "08");
  EXPECT_EQ(ToHex(FrameOf(Error{})), "920300");
  for (const auto* unknown : {"00", "0a", "9803", "01", "feffffff0f"}) {
    EXPECT_EQ(MessageUtility::TypeOf(FromHex(unknown)), MessageType::None);
  }
  EXPECT_THROW(MessageUtility::Read<Chat>(FrameOf(ChatRequest{})), PacketError);
}

// If this fails, old clients can't play with the new server. If that is meant, make sure that the hash has changed
// (raise Revision where it hasn't) and note the new values here.
TEST(Messages, TheFormatIsAsReleased) {
  EXPECT_EQ(MessageUtility::MessageHash(), "7fa0b9a1d88476db8ea446d4692d0ead");
  const PlayerSync player{.userData = UserData{.userId = 1, .name = "A", .iconId = 2},
                          .teamId = 3,
                          .objectId = 4,
                          .localTimeCount = 5,
                          .position = Pack(Qel::Vec3(1, 0, -2)),
                          .rotationY = Half::From(90),
                          .attackTargetId = -1,
                          .key = KeyInput{.flag = 6, .emotionId = 7},
                          .enemyType = 8,
                          .state = PlayerStateId::Dodge,
                          .stateCount = 11,
                          .flag = 12,
                          .hp = 13,
                          .maxHp = 14,
                          .stamina = 15,
                          .ammo = 16,
                          .level = 17,
                          .specialSkillPower = 18,
                          .weaponParams = {19},
                          .gangActionParams = {0, 20},
                          .cardStates = {CardState::InUse},
                          .cardEnergies = {2.5f},
                          .cardSeals = {false, true},
                          .gold = 21,
                          .realtimeRank = 22,
                          .highestGold = 23,
                          .teamRemainCnt = 24,
                          .teamMemberCnt = 25,
                          .busRouteIndex = 26};
  EXPECT_EQ(ToHex(FrameOf(player)),
            "180b14084a0034885061001e01808356191040061d20448a1631a891a3479022490a3449200a0a14"
            "2810000004288155b2740953260d");
}

TEST(Messages, AListMayNotClaimMoreThanArrived) {
  const auto claiming = [](int64_t count, size_t padding) {
    BitWriter writer;
    WriteNumber(writer, PlayerUpdates::Type);
    writer.WriteBit(true);
    writer.WritePacked(count);
    Bytes frame = ToBytes(writer.Written());
    frame.resize(frame.size() + padding);
    return MessageUtility::Read<PlayerUpdates>(frame);
  };
  EXPECT_EQ(claiming(80, 10)->playerUpdates.size(), 80u);
  EXPECT_THROW(claiming(1'000'000'000, 10), PacketError);
  EXPECT_THROW(claiming(-1, 10), PacketError);
  EXPECT_THROW(claiming(1'000'000, 200'000), PacketError);
}

TEST(CharacterData, ConvertsBothWaysWithoutTheDefaultsOfANewCharacter) {
  EXPECT_TRUE(CharacterData::FromData(Filled<CharacterData>().ToData()) == Filled<CharacterData>());
  EXPECT_TRUE(CharacterData::FromData(CharacterData{}.ToData()) == CharacterData{});
}

TEST(JoinRefusal, ChecksTheHashFirstAndThenTheSession) {
  const std::string& hash = MessageUtility::MessageHash();
  EXPECT_EQ(CheckJoin({}, "battle"), JoinRefusal::OtherProtocol);
  EXPECT_EQ(CheckJoin({.gameSessionId = "", .protocolHash = hash}, "battle"), JoinRefusal::OtherSession);
  EXPECT_EQ(CheckJoin({.gameSessionId = "battle", .protocolHash = hash}, "battle"), std::nullopt);
  EXPECT_EQ(CheckJoin({.gameSessionId = "any", .protocolHash = hash}, ""), std::nullopt);
}

TEST(JoinRefusal, TellsTheUser) {
  EXPECT_EQ(RefusalOf(ToError(JoinRefusal::BattleRunning)), JoinRefusal::BattleRunning);
  EXPECT_EQ(RefusalOf({.code = Error::Code::JoinFailed}), JoinRefusal{});
  EXPECT_EQ(RefusalOf({.numbers = {1}}), std::nullopt);
}

}  // namespace
}  // namespace Qel::Packet
