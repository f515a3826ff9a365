/*
 * Checks whom a battle host admits and with which record. Authenticate returns a value for a
 * refusal and nothing for an admission, so an expected false means the player got in. The first
 * test gives the host players and seats, the second gives it neither. Both send requests built
 * from the record of the trial's player, so StartTrial has to come first.
 */
#include "battle/protocol/Messages.h"
#include "battle/server/BattleHost.h"
#include "battle/session/UserDataPacket.h"
#include "proto/battle_host.pb.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

// The trial is only there to load the tables, and to lend its player's record.
class BattleHostTest : public BattleTest {
 protected:
  // The protocol hash is the one this program computes itself, so a refusal has to come from the
  // user data or the session id.
  static Packet::JoinRequest RequestOf(Battle::UserData user, int64_t userId, std::string playerSessionId = {}) {
    user.userId = userId;
    return {.userData = Battle::ToPacket(user),
            .playerSessionId = std::move(playerSessionId),
            .protocolHash = std::string(Packet::MessageUtility::MessageHash())};
  }
};

TEST_F(BattleHostTest, AdmitsOnlyThoseWhoHaveASeatAndAsWhatTheHomeServerSaysOfThem) {
  StartTrial();
  ::common::BattleInitInfo initInfo;
  ::Battle::MatchSecrets secrets;
  for (const int64_t userId : {7, 8}) {
    auto& player = *initInfo.add_player();
    player.set_userid(userId);
    player.mutable_profile()->set_name(fmt::format("user {}", userId));
    player.mutable_battlerank();
    player.mutable_gang()->set_id(2);
    player.mutable_gang()->mutable_costume();
    auto& seat = *secrets.add_seat();
    seat.set_userid(userId);
    seat.set_playersessionid(fmt::format("seat {}", userId));
  }
  const auto host = MakeOwn<BattleHost>(initInfo, secrets);
  const Battle::UserData claimed = TheBattle().battleUserData;

  // Each pair is wrong in one way: user 7 with the seat of 8, user 7 with no seat, then 9 and 0,
  // who are not on the list, with a seat that exists.
  for (const auto& [userId, seat] : {std::pair{7, "seat 8"}, {7, ""}, {9, "seat 7"}, {0, "seat 7"}}) {
    Packet::JoinRequest request = RequestOf(claimed, userId, seat);
    EXPECT_TRUE(host->Authenticate(request)) << userId << " with " << seat;
  }
  Packet::JoinRequest request = RequestOf(claimed, 7, "seat 7");
  ASSERT_FALSE(host->Authenticate(request));
  // Authenticate writes into the request it is given. The claim carried the name from the trial,
  // and the host's own entry has replaced it.
  EXPECT_EQ(Battle::FromPacket(*request.userData).name, "user 7");
}

TEST_F(BattleHostTest, AnOpenServerRefusesWhatTheGameDoesNotHave) {
  StartTrial();
  const auto host = MakeOwn<BattleHost>(::common::BattleInitInfo(), ::Battle::MatchSecrets());
  const auto isRefused = [&](const std::function<void(Battle::UserData&)>& change) {
    Battle::UserData user = TheBattle().battleUserData;
    change(user);
    Packet::JoinRequest request = RequestOf(user, 7);
    return host->Authenticate(request).has_value();
  };
  EXPECT_FALSE(isRefused([](Battle::UserData&) {}));
  EXPECT_FALSE(isRefused([](Battle::UserData& user) { user.cardIds = {999'999}; })) << "its tables may be older";
  EXPECT_TRUE(isRefused([](Battle::UserData& user) { user.characterCustomData->characterId = Game::CharacterId{77}; }));
  EXPECT_TRUE(isRefused([](Battle::UserData& user) { user.characterCustomData->uniqueModelPath = "../x"; }));
}

}  // namespace
}  // namespace Qel
