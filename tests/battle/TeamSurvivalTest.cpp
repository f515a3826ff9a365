/*
 * Plays small matches of four teams of three and checks the rule of the team battle from joining
 * to the finish. The fixture polls the rule's phase at 20 frames a second, and most tests first
 * wait for a phase and then change clocks, states or input to bring about one situation. Join
 * requests are given straight to the rule under made-up connection and user ids, so no second
 * client is needed. Bots take the places that no user has claimed, which is why the tests of
 * joining depend on when a request is made.
 */
#include "assets/ResourceManager.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/UIBattleAnnounce.h"
#include "battle/protocol/MessageUtility.h"
#include "battle/rules/team/BotRoster.h"
#include "battle/rules/team/BusrunController.h"
#include "battle/server/BattleHost.h"
#include "battle/session/UserDataPacket.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/battle_host.pb.h"
#include "proto/common.pb.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

class TeamSurvivalTest : public BattleTest {
 protected:
  using Progress = TeamSurvivalProgress;
  static constexpr int Rate = 20;  // frames a second

  // Waits for exactly this phase. One that has already passed is not found, and the wait runs out.
  bool Reach(Progress phase, float seconds = 20) {
    return RunUntil([phase] { return Rule().TeamProgress() == phase; }, seconds, Rate);
  }
  // Works on a copy of the list, so taking out the enemies leaves the server's own list as it is.
  static std::vector<Ref<PlayerServer>> Players() {
    std::vector<Ref<PlayerServer>> players = TheBattle().battleServer->players;
    std::erase_if(players, [](const Ref<PlayerServer>& player) { return player->IsEnemy(); });
    return players;
  }
  // Copies the local user's data and changes only the id and the gang, and sends the current
  // protocol hash, so a refusal can only come from what the test varies. The caller decides
  // whether to await the task or to ignore it.
  static Task<> Join(ConnectionId connection, int64_t userId, Game::CharacterId gang = Game::CharacterId::Diesel) {
    Battle::UserData user = TheBattle().battleUserData;
    user.userId = userId;
    user.characterCustomData->characterId = gang;
    return Rule().OnEventJoinRequest(connection, {.userData = Battle::ToPacket(user),
                                                  .participantType = ParticipantType::Player,
                                                  .protocolHash = std::string(Packet::MessageUtility::MessageHash())});
  }
};

TEST_F(TeamSurvivalTest, FillsTheTeamsAndBringsEveryoneIntoTheCityByBus) {
  StartBattle(SmallMatch);
  EXPECT_FALSE(Rule().CanGiveDamage());
  ASSERT_TRUE(Reach(Progress::PlayingRobberyPhase));
  std::map<int32_t, int> teams;
  for (const Ref<PlayerServer>& player : Players()) {
    ++teams[player->teamId];
    EXPECT_EQ(player->GetState(), PlayerStateId::Invisible);
    // Spreads the teams over the five routes: 100000 gets route 2, 100001 gets 3, 100002 gets 4
    // and 100003 gets 0.
    EXPECT_EQ(player->busRouteIndex, (player->teamId + 2) % 5);
  }
  EXPECT_EQ(teams, (std::map<int32_t, int>{{100000, 3}, {100001, 3}, {100002, 3}, {100003, 3}}));
  EXPECT_EQ(Local().teamId, 100000);

  RunFor(2, Rate);
  EXPECT_EQ(Local().GetState(), PlayerStateId::Invisible);
  for (const Ref<PlayerServer>& mate : Players()) {
    if (mate->teamId != Local().teamId || mate->GetObjectId() == Local().GetObjectId()) continue;
    EXPECT_GT(glm::distance(mate->GetOwnerPosition(), Local().GetOwnerPosition()), 1) << "they would jump as one";
  }
  // Only the local player asks to jump. The others are checked once the bus arrives, when nobody
  // may still be on it.
  Keys().trgBusTakeOff = true;
  ASSERT_TRUE(RunUntil([] { return Server().GetState() == PlayerStateId::Idle; }, 5, Rate));
  EXPECT_LT(glm::distance(Server().GetOwnerPosition(), Local().GetOwnerPosition()), 1);

  ASSERT_TRUE(
      RunUntil([] { return Rule().busrunController->CurPhase() == BusrunController::Phase::Arrival; }, 30, Rate));
  for (const Ref<PlayerServer>& player : Players()) EXPECT_NE(player->GetState(), PlayerStateId::Invisible);

  SetClock(Rule().timeOfRobberyPhase, 1);
  EXPECT_TRUE(Reach(Progress::Finish, 1.5f));

  std::vector<Battle::UserData> bots = BattleHost(*Battle::DrawBotRoster(), {}).PlannedBots();
  const auto looksLike = [](const Game::Character& look) {
    return [&look](const Battle::UserData& bot) { return *bot.characterCustomData == look; };
  };
  for (const Battle::UserData& bot : bots) {
    const Game::Character& look = *bot.characterCustomData;
    for (const std::string& picture : {look.FaceIconImagePath(), look.PortraitImagePath(), look.WantedImagePath()})
      EXPECT_TRUE(std::filesystem::exists(ContentFolder() / "served/default" / (picture + ".png"))) << picture;
  }
  // The roster is cut to its first 26 bots. Each look must occur once among them, so the two bots
  // of a gang have to differ in more than the gang.
  bots.resize(26);  // two of each gang
  for (const Battle::UserData& bot : bots)
    EXPECT_EQ(std::ranges::count_if(bots, looksLike(*bot.characterCustomData)), 1);
}

TEST_F(TeamSurvivalTest, TheLastTeamIsSafeAndHasLittleTimeLeft) {
  StartBattle(SmallMatch);
  ASSERT_TRUE(Reach(Progress::PlayingRobberyPhase));
  for (const Ref<PlayerServer>& player : Players()) {
    // Sets the state directly, without a hit, so the outcome does not depend on damage or gold.
    if (player->teamId != Local().teamId) player->SetState(PlayerStateId::Dead);
  }
  // Gives the rule a few frames to notice. The tolerance of 0.3 below covers the time that the new
  // clock has already run.
  RunFor(0.2f, Rate);
  const float lastPlayerTime = BattleParams().teamBattle.lastPlayerTime;
  EXPECT_TRUE(Rule().IsKingpinMode());
  EXPECT_EQ(Rule().alivePlayerCount.Value().value, 3);
  EXPECT_NEAR(Rule().timeOfRobberyPhase.Value().value, lastPlayerTime, 0.3f);
  EXPECT_TRUE(Server().IsInvincible());
  EXPECT_FALSE(Server().CanAttack());

  RunFor(1, Rate);
  // The text names whole seconds, rounded up, so the expected line is built the same way. It must
  // appear once, not again in each frame.
  const std::string news = TextOf(TextUIBattle::ANNOUNCE_NO_RIVALS, int(std::ceil(lastPlayerTime)));
  const auto lines = TheBattle().cockpit->uiBattleAnnounce->object->GetAllInChildren<Text>();
  EXPECT_EQ(std::ranges::count(lines, news, &Text::GetText), 1);

  ASSERT_TRUE(Reach(Progress::Finish, lastPlayerTime + 1));
  EXPECT_FALSE(Rule().IsKingpinMode());
}

TEST_F(TeamSurvivalTest, GivesOnePlaceToEachSoundNewcomerWhilePlacesAreFree) {
  StartBattle(SmallMatch);
  // The same user asks twice over two connections, and only one place may result.
  Join(1, 501).Ignore();
  Join(2, 501).Ignore();
  // A gang id that is not accepted: user 502 must be missing from the list below.
  Join(3, 502, Game::CharacterId{77}).Ignore();
  ASSERT_TRUE(Reach(Progress::StartEvent));
  RunFor(1, Rate);
  // By now the start event has begun and the places are taken, so user 503 comes too late.
  Join(4, 503).Ignore();
  RunFor(0.5f, Rate);

  // A multiset, because a plain set would hide a user who got two places. Bots have user id 0 and
  // are left out.
  std::multiset<int64_t> users;
  for (const Ref<PlayerServer>& player : Players()) {
    if (player->userData.userId != 0) users.insert(player->userData.userId);
  }
  EXPECT_EQ(users, (std::multiset<int64_t>{Local().userData.userId, 501}));
  EXPECT_EQ(Players().size(), 12u);
}

TEST_F(TeamSurvivalTest, AUserWhoseGangCouldNotBeLoadedMayTryAgain) {
  StartBattle(SmallMatch);
  KeepPaceWithTheOutside();  // or bots would take every place meanwhile
  const Game::Character arisa{.characterId = Game::CharacterId::Arisa};
  ResourceManager& resources = *ResourceManager::I();
  for (const std::string& missing : {arisa.Record()->BattleActorPrefabPath(), arisa.Record()->ActionSettingsPath()}) {
    Await(resources.LoadGangResourcesForBattle(arisa, /*includeGangSkillCameraPrefab=*/false));
    // Everything is loaded first and then one asset is taken away, so each round fails on exactly
    // the named one.
    resources.ReleaseAsset(resources.RequireAsset<Asset>(missing));
    EXPECT_THROW(Await(Join(1, 501, arisa.characterId)), std::out_of_range) << missing;
    // Releases the rest as well, so the next round and the final try start by loading anew.
    resources.ReleaseGangResources(arisa);
  }

  Await(Join(2, 501, arisa.characterId));
  std::vector<PlayerStateId> states;
  for (const Ref<PlayerServer>& player : Players()) {
    if (player->userData.userId == 501) states.push_back(player->GetState());
  }
  // Exactly one player for the user: the failed tries must not have left any behind.
  EXPECT_EQ(states, std::vector{PlayerStateId::Idle});
}

TEST_F(TeamSurvivalTest, TheEscapePhaseRunsOnItsOwnClock) {
  StartBattle(SmallMatch);
  // The clock is set before the phase begins, so the phase starts with one second. It may not
  // finish within 0.8 seconds but must within 0.4 more, 1.2 in all.
  Rule().timeOfEscapePhase.SetValue({.value = 1, .max = 1});
  Rule().progress.SetValue(Progress::PlayingEscapePhase);
  EXPECT_FALSE(Reach(Progress::Finish, 0.8f));
  EXPECT_TRUE(Reach(Progress::Finish, 0.4f));
}

}  // namespace
}  // namespace Qel
