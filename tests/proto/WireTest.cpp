/*
 * Turns records written as protobuf text into binary and compares the hex with fixed strings, then
 * reads one record back from raw bytes. The records are made by name through reflection, so a new
 * case is one row of the table and needs no code of its own. A mismatch means that the format has
 * changed for whoever holds older bytes.
 */
#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include "engine/crypto/Encoding.h"
#include "proto/home.pb.h"

namespace Qel {
namespace {

using google::protobuf::Message;

// The name is the full one with its package, as in "common.Guild". The prototype belongs to the
// factory; New makes a separate message that the caller owns.
std::unique_ptr<Message> NewRecord(const std::string& type) {
  const auto* descriptor = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(type);
  if (!descriptor) throw std::invalid_argument("no record " + type);
  return std::unique_ptr<Message>(
      google::protobuf::MessageFactory::generated_factory()->GetPrototype(descriptor)->New());
}

// Servers and stored accounts rely on these bytes: a renumbered or retyped field shows here.
TEST(Wire, RecordsHaveTheirKnownBytes) {
  // In "f20b00" the bytes f2 0b are the varint 0x72 + (0x0b << 7) = 1522, which is field 190 with
  // wire type 2, and 00 is the length of the empty message. The guildId of -1 takes ten bytes, and
  // the repeated numbers are packed behind one tag and length.
  const struct {
    std::string type, text, hex;
  } cases[] = {
      {"Home.Request", "checkMaintenance {}", "6a00"},
      {"Home.Request", "issueTransferCode {}", "f20b00"},
      {"Home.Request", "unlinkThirdParty {}", "821800"},
      {"Home.Response", "getTutorial {}", "d20a00"},
      {"Home.Header.Res", "errorMessage: 'x'", "cab2040178"},
      {"Home.SetTutorial.Req", "tutorialId: [2000, 2010]", "0a04d00fda0f"},
      {"Home.IssueTransferCode.Req", "location { latitude: 35.5 longitude: 139.75 }",
       "0a12090000000000c04140110000000000786140"},
      {"Home.SetGangProfile.Req", "backgroundInfo {} frameInfo {}", "1a002200"},
      {"Home.VivoxJoin.Req", "vivoxUserId: '17' vivoxChannelId: '17-900'", "0a023137120631372d393030"},
      {"Home.CloseGuild.Req", "guildId: -1", "08ffffffffffffffffff01"},
      {"Home.ReplyGuildTweet.Req", "guildId: 1 tweetId: 2 message: 'abc'", "080110021a03616263"},
      {"Home.GetInformation.News", "transitionUi: SHOP", "5800"},
      {"common.Costume", "partsId: [0, 0, 0, 0, 0, 0, 0, 0]", "12080000000000000000"},
      {"common.Gangster", "gangId: 3 count: 1 costume {}", "08031a002801"},
      {"common.TweetData", "id: 5 hashtag: [1, 2, 300]", "080522040102ac02"},
      {"common.Guild", "joinStatus: JOINED isMainGuild: true", "980102a00101"},
      {"common.Mission", "missionId: 3 sequenceNum: 2 state: COMPLETE endDate: 1000", "1003a80102b80101c001e807"},
      {"common.DailyLoginBonus", "nextDayReward {} nextDayReward {} nextDayRewardIdx: 1 dailyLoginBonusId: 12",
       "120012001801280c"},
      {"Report", "heartbeat { userId: 300 }", "520308ac02"},
      {"Report", "devBugReport {}", "a20100"},
      {"Push", "reHeartbeat {}", "d20500"},
      {"Push", "badgeEvent {}", "e20300"},
      {"HomeDebug.Request", "header { userId: 5 } distributeAll {}", "0a0208055200"},
      {"HomeDebug.CalculateBattlePoint.Res",
       "calculatedBattlePoint { order: 1 value: 120 } calculatedBattlePoint { order: 2 }", "0a04080110780a020802"},
  };
  for (const auto& [type, text, hex] : cases) {
    const auto record = NewRecord(type);
    ASSERT_TRUE(google::protobuf::TextFormat::ParseFromString(text, record.get())) << type;
    EXPECT_EQ(ToHex(AsBytes(record->SerializeAsString())), hex) << type << " " << text;
  }
}

TEST(Wire, TheHostOfARoomKeepsAWideUserId) {
  ::Home::SyncCustomRoom::Res room;
  // Tag 0x18 is field 3 as a varint. The last byte, 0x10, is shifted by 28 bits and gives 2^32, to
  // which the first byte adds 1; a 32-bit field would keep just the 1.
  ASSERT_TRUE(room.ParseFromString("\x18\x81\x80\x80\x80\x10"));
  EXPECT_EQ(room.hostuserid(), 0x1'0000'0001);
}

}  // namespace
}  // namespace Qel
