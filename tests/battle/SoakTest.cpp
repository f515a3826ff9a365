// One match of bots, watched from the audience and checked in every frame. scripts/soak runs whole matches through
// SOAK_STAGE and SOAK_SEED; without these the match is a short one.

#include <deque>
#include <map>

#include "battle/drones/DroneServer.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/result/BattleResult.h"
#include "battle/result/Ranking.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/stage/StageSettings.h"
#include "core/helpers/Numbers.h"
#include "engine/base/Hash.h"
#include "engine/base/Random.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "proto/tables/BulletData.pb.h"
#include "tests/game/BattleTest.h"

namespace Qel {
namespace {

constexpr int Rate = 20;  // frames a second

// Gives nothing when the variable is unset, which callers tell apart from a number. Text that does
// not begin with a number makes `stoi` throw and fails the test.
std::optional<int> NumberFromEnvironment(const char* name) {
  const char* text = std::getenv(name);
  return text ? std::optional(std::stoi(text)) : std::nullopt;
}

// The gangs in turn, from one that the seed chooses, with cards drawn by chance.
std::deque<Battle::UserData> PlanBots(int count, int seed) {
  constexpr std::array Gangs{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 501};
  constexpr size_t CardSlots = 4;
  const auto cards = BulletDataCatalog::I()->List();
  // A generator of its own, so the cards depend on the seed alone and not on what else has drawn
  // numbers before.
  Random random(seed);
  std::deque<Battle::UserData> bots;
  for (int i = 0; i < count; ++i) {
    // Seed 1 begins with gang 2; seed 12 begins with 501 and goes on with 1. Thirteen bots in a
    // row cover every gang once.
    const int gang = Gangs[size_t(seed + i) % Gangs.size()];
    Battle::UserData& bot = bots.emplace_back();
    bot.name = fmt::format("Bot {} of gang {}", i, gang);
    bot.iconId = 1;
    bot.characterCustomData = Game::Character{.characterId = Game::CharacterId{gang}};
    while (bot.cardIds.size() < CardSlots) bot.cardIds.push_back(cards[random.Range(0, int(cards.size()))]->id());
    // Levels and limit breaks belong to the cards by index, so both lists need as many entries as
    // there are cards.
    bot.cardLevels.assign(CardSlots, 1);
    bot.cardLimitBreakCounts.assign(CardSlots, 0);
  }
  return bots;
}

// What must hold in every frame of the robbery. It remembers as much of the earlier frames as that takes.
class Invariants {
 public:
  // Keeps references to the battle and its server, so it must not be used after the battle has
  // been left.
  explicit Invariants(StateBattle& battle) : battle(battle), server(*battle.battleServer) {}

  // Has to run once per frame: `frame` serves as the clock for resting players, and each call adds
  // one entry to the history that the client copies are compared with.
  void Check() {
    ++frame;
    SCOPED_TRACE(fmt::format("{:.2f} s into the match", battle.rule->GameTime()));
    CheckGold();
    for (const Ref<PlayerServer>& player : server.players) {
      const Vec3 at = player->GetOwnerPosition();
      SCOPED_TRACE(fmt::format("{} in state {} at {:.1f}, {:.1f}, {:.1f}", player->userData.name,
                               int(player->GetState()), at.x, at.y, at.z));
      Trail& trail = trails[player->GetObjectId()];
      CheckLife(*player, trail);
      CheckPlace(*player, trail);
      CheckMirror(*player, trail);
    }
    for (const Ref<DroneServer>& drone : server.drones) CheckInside("a drone", drone->GetOwnerPosition());
    for (const Ref<ItemServer>& pile : server.items) {
      if (pile->IsActive()) CheckInside("a pile", pile->object->Position());
    }
  }

  // Lets the test show that copies really were compared, since `CheckMirror` passes silently when
  // no record has arrived.
  int mirrorChecks = 0;

 private:
  using Shown = std::tuple<int32_t, int32_t, int32_t>;  // gold, level and full life

  // The past of one player.
  struct Trail {
    bool wasDead = false;
    Vec3 restingPlace;
    int restingSince = 0;
    int32_t chestHp = 0;  // of the chest that it attacks
    int32_t lastSyncTime = 0;
    std::deque<Shown> lastSecond;
  };

  // Gold only changes hands, except for what an enemy or a drone brings along when it comes back.
  void CheckGold() {
    // Adds up the gold of players, drones, active piles and closed chests, and expects the sum of
    // the last frame plus `brought`. Gold that is lost or doubled on its way between them shows in
    // the very frame where it happens.
    int64_t total = 0, ofPlayers = 0, brought = 0;
    const auto countHolder = [&](const NetworkShared& holder, int32_t gold, bool isDown) {
      total += gold;
      if (isDown) {
        // Overwritten in each frame while the holder is down, so it is the last amount before the
        // return. One who was down with 0 and comes back with 300 adds 300 to `brought`.
        goldOfTheFallen[holder.GetObjectId()] = gold;
      } else if (const auto fallen = goldOfTheFallen.extract(holder.GetObjectId())) {
        brought += gold - fallen.mapped();
      }
    };
    for (const Ref<PlayerServer>& player : server.players) {
      countHolder(*player, player->status.gold.Value(), player->GetState() == PlayerStateId::Dead);
      if (!player->IsEnemy()) ofPlayers += player->status.gold.Value();
    }
    for (const Ref<DroneServer>& drone : server.drones) {
      // A drone counts with what it would drop, rounded up, not with what it carries: at a rate of
      // 0.5, 25 gold would count as 13. Otherwise the total would change when it breaks.
      const int32_t drop = Ceil(BattleParams().teamBattle.enemyGoldDropRate * float(drone->gold));
      countHolder(*drone, drone->IsBroken() ? 0 : drop, drone->IsBroken());
    }
    for (const Ref<ItemServer>& pile : server.items) total += pile->IsActive() ? pile->goldValue : 0;
    for (const Ref<TreasureChestServer>& chest : server.treasureChests) {
      // From `EmitGold` on, a chest's gold is counted through the piles, and counting the chest
      // too would double it.
      total += chest->GetState() < TreasureChestState::EmitGold ? chest->goldValue : 0;
    }
    // The first frame has nothing to compare with and only sets the total.
    if (lastTotalGold) EXPECT_EQ(total, *lastTotalGold + brought);
    lastTotalGold = total;
    EXPECT_EQ(battle.RuleAs<StateBattleTeamSurvival>()->totalGetGold.Value().value, ofPlayers);
  }

  static void CheckLife(const PlayerServer& player, Trail& trail) {
    const PlayerStatus& status = player.status;
    const bool isDead = player.GetState() == PlayerStateId::Dead;
    EXPECT_GE(status.hp.Value(), 0);
    EXPECT_LE(status.hp.Value(), status.maxHp.Value());
    // Holds both ways: nobody is dead with life left, and nobody goes on with none.
    EXPECT_EQ(status.hp.Value() == 0, isDead);
    EXPECT_GE(status.gold.Value(), 0);
    // Enemies do come back, so the rules below are for the other players only.
    if (player.IsEnemy()) return;
    EXPECT_LE(status.gold.Value(), player.result.maxGetGold);
    EXPECT_TRUE(isDead || !trail.wasDead) << "came back to life";
    trail.wasDead = isDead;
  }

  void CheckInside(const char* what, const Vec3& at) const {
    constexpr float Lowest = -10, Highest = 100;
    // The world is centred on the origin, so half its size is the limit in each direction.
    const float edge = battle.stageSettings->size / 2;
    EXPECT_TRUE(std::abs(at.x) <= edge && std::abs(at.z) <= edge && at.y >= Lowest && at.y <= Highest)
        << fmt::format("{} is outside the world, at {}, {}, {}", what, at.x, at.y, at.z);
  }

  // Enemies may stand guard. Everybody else has to leave the bus, and keep moving unless it is breaking a chest.
  void CheckPlace(const PlayerServer& player, Trail& trail) const {
    constexpr int LongestRestSeconds = 40;
    if (player.IsKnockOut()) return;
    const Vec3 at = player.GetOwnerPosition();
    const bool isOnBus = player.GetState() == PlayerStateId::Invisible;
    if (!isOnBus) CheckInside("a player", at);
    const Ref<TreasureChestServer> chest = player.attackTarget.As<TreasureChestServer>();
    // Stores the chest's life and compares it with the value before: 300 then 250 means breaking,
    // 250 then 250 does not. A chest attacked for the first time is measured against 0 and so
    // never counts in that frame.
    const bool isBreaking = chest && std::exchange(trail.chestHp, chest->hp) > chest->hp;
    // Starts the rest anew. Movement of the bus does not count, so a player who never gets off is
    // reported as stuck too.
    if (player.IsEnemy() || isBreaking || (!isOnBus && glm::distance(at, trail.restingPlace) > 1)) {
      trail.restingPlace = at;
      trail.restingSince = frame;
    }
    // 40 seconds at 20 frames a second are 800 frames.
    EXPECT_LT(frame - trail.restingSince, LongestRestSeconds * Rate) << "is stuck";
  }

  // Far players are reported seldom, so a copy is compared only when a record has just reached it.
  void CheckMirror(const PlayerServer& player, Trail& trail) {
    const auto shownOf = [](const PlayerShared& each) {
      return Shown(each.status.gold.Value(), each.status.level.Value(), each.status.maxHp.Value());
    };
    // Noted before the copy is looked up, so the history has no gaps in frames without a new
    // record.
    trail.lastSecond.push_back(shownOf(player));
    if (trail.lastSecond.size() > Rate) trail.lastSecond.pop_front();
    const Ref<PlayerClient> copy = battle.battleClient->GetPlayer(player.GetObjectId());
    // An unchanged sync time means that no new record has arrived. The first second is left out
    // because the history is not yet full.
    if (!copy || std::exchange(trail.lastSyncTime, copy->lastSyncTime) == copy->lastSyncTime || frame < Rate) return;
    // The copy may be up to a second old, but its three values must have been true together in one
    // frame; old gold beside a new level fails unless some frame had both.
    EXPECT_THAT(trail.lastSecond, testing::Contains(shownOf(*copy)));
    ++mirrorChecks;
  }

  StateBattle& battle;
  BattleServer& server;
  int frame = 0;
  std::optional<int64_t> lastTotalGold;
  std::map<int32_t, int32_t> goldOfTheFallen;  // both by object id
  std::map<int32_t, Trail> trails;
};

class SoakTest : public BattleTest {
 protected:
  using Progress = TeamSurvivalProgress;

  static StateBattleTeamSurvival& Rule() { return *TheBattle().RuleAs<StateBattleTeamSurvival>(); }

  // Takes a pointer to the counter, so one loop can add up any of the `int32_t` fields of the
  // results.
  static int32_t Total(int32_t Packet::PlayerResult::* counter) {
    int32_t total = 0;
    for (const Battle::UserContext& context : TheBattle().userContexts) total += context.result.*counter;
    return total;
  }

  // One result for each player, ranked without a gap as far as the ranks go.
  static void CheckRanking() {
    const std::vector<Battle::UserContext>& contexts = TheBattle().userContexts;
    ASSERT_EQ(std::ssize(contexts), Rule().totalPlayerCount.Value().value);
    int32_t next = 1;
    for (const Battle::UserContext& context : contexts) {
      // Ranks must come in list order as 1, 2, 3 and so on. Results without a rank are passed over
      // and do not advance `next`.
      if (context.result.rank != Ranking::ResultRankOutOfRange) EXPECT_EQ(context.result.rank, next++);
      EXPECT_EQ(context.result.isMvp, context.result.rank == 1);
    }
  }

  static std::string Summary() {
    using Result = Packet::PlayerResult;
    std::string all;
    for (const Battle::UserContext& each : TheBattle().userContexts) {
      all += fmt::format("{} {} {} {};", each.userData.name, each.result.rank, each.result.gold, each.result.killNum);
    }
    // The digest covers name, rank, gold and kills of everyone in order, so two runs can be
    // compared by this one line.
    return fmt::format("winner {}, {} kills, {} chests, {} cards, {} skills, digest {:08x}",
                       TheBattle().userContexts.front().userData.name, Total(&Result::killNum),
                       Total(&Result::atmDestroyedCount) + Total(&Result::transportCarDestroyedCount),
                       Total(&Result::bulletUsedCount), Total(&Result::gangSkillUsedCount), uint32_t(NameHash(all)));
  }
};

TEST_F(SoakTest, AMatchOfBotsKeepsTheInvariants) {
  constexpr int FourTeamsOfThree = 102;
  constexpr float ShortMatchSeconds = 20;
  constexpr float BusIntroAllowance = 30;
  const std::optional<int> stage = NumberFromEnvironment("SOAK_STAGE");
  const int seed = NumberFromEnvironment("SOAK_SEED").value_or(1);

  Launch();
  RegisterAs("Tester");
  GameManager::I()->currentGameState.As<StateHomeOnline>()->GoOfflineBattle(
      {.rule = Battle::Rule::TeamSurvival,
       .participantType = ParticipantType::Audience,
       .stageId = stage.value_or(FourTeamsOfThree)});
  PlayUntil([] { return IsIn<StateBattle>(); });
  // The shared generator is seeded once the battle state is entered and before waiting for the
  // rule, so that what the rule draws later follows the seed.
  Random::Shared() = Random(seed);
  PlayUntil([] { return bool(TheBattle().rule); });
  // Handed over as soon as the rule exists, ahead of the robbery in which the bots play.
  Rule().plannedBots = PlanBots(Rule().PlaceCount(), seed);
  PlayUntil([] { return Rule().IsPlaying(); });
  if (!stage) SetClock(Rule().timeOfRobberyPhase, ShortMatchSeconds);

  Invariants invariants(TheBattle());
  // Checks the frame, then decides whether to go on. It stops at the first failure, as a broken
  // total or a stuck player would otherwise be reported again in frame after frame.
  const auto isOver = [&] {
    if (Rule().IsPlaying() && !HasFailure()) invariants.Check();
    return !Rule().IsPlaying() || HasFailure();
  };
  // Allows for the whole clock plus 30 seconds, since the phase also includes the bus intro.
  ASSERT_TRUE(RunUntil(isOver, Rule().timeOfRobberyPhase.Value().value + BusIntroAllowance, Rate));
  if (HasFailure()) return;
  EXPECT_GT(invariants.mirrorChecks, 0);
  // Compared with fresh counts: neither side may have dropped a packet.
  EXPECT_EQ(TheBattle().battleServer->Link().Dropped(), Packet::DropCounts());
  EXPECT_EQ(TheBattle().battleClient->Link().Dropped(), Packet::DropCounts());

  PlayUntil([] { return TheBattle().battleResult->IsBattleResultFadeOutCompleted(); });
  // A fatal assertion leaves only the function it stands in, so the caller has to stop by itself.
  ASSERT_NO_FATAL_FAILURE(CheckRanking());
  // All of the above would also hold for a match in which nothing happens.
  using Result = Packet::PlayerResult;
  // Asked of whole matches only; 20 seconds may pass without a kill or a broken chest.
  if (stage) {
    for (const auto counter : {&Result::killNum, &Result::atmDestroyedCount, &Result::bulletUsedCount}) {
      EXPECT_GT(Total(counter), 0);
    }
  }
  fmt::print("seed {}: {}\n", seed, Summary());
  LeaveBattle();
}

}  // namespace
}  // namespace Qel
