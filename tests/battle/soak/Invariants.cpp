/*
 * Compares the server's state of a team battle with earlier frames, with the rule's own counters
 * and with the client's copies. CheckFrame has to run once per frame, because the gold total, the
 * phase, the object ids and the players' trails are carried from one call to the next. Phase, ids
 * and snapshots are checked in every frame, lives until the finish, and teams, gold, kills, places
 * and mirrored values only during play. CheckFinish and CheckResult look at the end state.
 */
#include "tests/battle/soak/Invariants.h"

#include <gmock/gmock.h>

#include "battle/client/BattleClient.h"
#include "battle/drones/DroneServer.h"
#include "battle/loot/Item.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/result/Ranking.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleServer.h"
#include "battle/server/PartialSnapshot.h"
#include "battle/server/WorldSnapshotComponentServer.h"
#include "battle/session/StateBattle.h"
#include "battle/stage/StageSettings.h"
#include "core/helpers/Numbers.h"
#include "engine/frame/Time.h"
#include "proto/tables/StageData.pb.h"

namespace Qel {

namespace {

std::string PlaceText(const Vec3& at) { return fmt::format("{:.1f}, {:.1f}, {:.1f}", at.x, at.y, at.z); }

std::string Describe(const PlayerServer& player) {
  return fmt::format("player {} of gang {} in state {} at {}", player.GetObjectId(),
                     int(player.userData.characterCustomData->characterId), int(player.GetState()),
                     PlaceText(player.GetOwnerPosition()));
}

// In any order.
template <class Record>
void ExpectSameRecords(const Packet::List<Packet::Shared<Record>>& received,
                       const Packet::List<Packet::Shared<Record>>& sent) {
  // Each received record must equal the sent one with the same id. A record that was sent but is
  // absent from the received list is no failure here.
  for (const Packet::Shared<Record>& record : received) {
    const auto original = std::ranges::find(sent, record->objectId, [](const auto& each) { return each->objectId; });
    EXPECT_TRUE(original != sent.end() && **original == *record) << "the record of object " << record->objectId;
  }
}

}  // namespace

Invariants::Invariants(StateBattle& battle)
    : battle(battle), server(*battle.battleServer), rule(*battle.RuleAs<StateBattleTeamSurvival>()) {}

void Invariants::CheckFrame() {
  // The trace adds the game time to every failure below, also to those in the called methods.
  SCOPED_TRACE(fmt::format("{:.2f} s into the robbery", rule.GameTime()));
  CheckPhase();
  CheckObjectIds();
  CheckSnapshot();
  if (rule.IsGameFinish()) return;
  // The lookup creates an empty trail when a player is seen for the first time.
  for (const Ref<PlayerServer>& player : server.players) CheckLife(*player, trails[player->GetObjectId()]);
  if (!rule.IsPlaying()) return;

  // The clock moves on before the checks, as CheckPlace and CheckMirror measure their times by it.
  playedSeconds += Time::Delta();
  CheckTeams();
  CheckGold();
  CheckKills();
  for (const Ref<PlayerServer>& player : server.players) {
    CheckPlace(*player, trails[player->GetObjectId()]);
    CheckMirror(*player, trails[player->GetObjectId()]);
  }
  for (const Ref<DroneServer>& drone : server.drones) {
    EXPECT_TRUE(IsInside(drone->GetOwnerPosition())) << "a drone at " << PlaceText(drone->GetOwnerPosition());
  }
  for (const Ref<ItemServer>& pile : server.items) {
    // An inactive pile stays in the list and may lie anywhere.
    EXPECT_TRUE(!pile->IsActive() || IsInside(pile->object->Position()))
        << "a pile at " << PlaceText(pile->object->Position());
  }
}

// --- The match ---

void Invariants::CheckPhase() {
  const TeamSurvivalProgress now = rule.TeamProgress();
  const TeamSurvivalProgress before = std::exchange(lastProgress, now);
  // A phase lasts or gives way to the one numbered next. Only the robbery phase may skip some, as
  // long as the new phase belongs to the finish.
  const bool isNext =
      before == TeamSurvivalProgress::PlayingRobberyPhase ? rule.IsGameFinish() : int(now) == int(before) + 1;
  EXPECT_TRUE(now == before || isNext) << "phase " << int(now) << " has followed phase " << int(before);
}

// Only a pile is used again, and it keeps its id.
void Invariants::CheckObjectIds() {
  // This is read before the lists are walked, so the new objects of one frame may come in any
  // order. With 7 as the highest id so far, a new 9 followed by a new 8 passes, but a new 5 fails.
  const int32_t highestBefore = objects.empty() ? 0 : objects.rbegin()->first;
  const auto checkAll = [&](const auto& list) {
    for (const auto& object : list) {
      if (!object) continue;
      // Entries are never removed, so the id of an object that is gone can't pass to one at
      // another address. The stored pointer is only compared, never followed.
      const auto [entry, isNew] = objects.try_emplace(object->GetObjectId(), object.Get());
      EXPECT_TRUE(isNew ? entry->first > highestBefore : entry->second == object.Get()) << "id " << entry->first;
    }
  };
  checkAll(server.players);
  checkAll(server.drones);
  checkAll(server.treasureChests);
  checkAll(server.items);
  checkAll(server.bullets);
}

void Invariants::CheckTeams() const {
  std::map<int32_t, int32_t> sizes;
  int32_t players = 0;
  for (const Ref<PlayerServer>& player : server.players) {
    if (player->IsEnemy()) continue;
    ++players;
    // The count is raised first, so the limit is tested with this player included. Players who are
    // knocked out still belong to their team.
    EXPECT_LE(++sizes[player->teamId], battle.stageData->playernum());
  }
  EXPECT_EQ(players, rule.joinedUserCount);
}

// Gold only changes hands, except for what an enemy or a drone brings along when it comes back.
void Invariants::CheckGold() {
  int64_t total = 0, ofPlayers = 0, brought = 0;
  // While a holder is down, its latest gold is noted. In the first frame in which it is up again,
  // the note is taken out and the difference counts as brought along, once. An enemy that lay
  // there with 0 and returns with 50 lets the total grow by 50 in that frame.
  const auto countHolder = [&](const NetworkShared& holder, int32_t gold, bool isDown) {
    total += gold;
    if (isDown) {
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
    // An intact drone counts with what it would drop, not with all it carries, or the total would
    // shrink when it breaks. At a rate of 0.5, a drone with 5 gold counts as 3.
    const int32_t drop = Ceil(BattleParams().teamBattle.enemyGoldDropRate * float(drone->gold));
    countHolder(*drone, drone->IsBroken() ? 0 : drop, drone->IsBroken());
  }
  for (const Ref<ItemServer>& pile : server.items) total += pile->IsActive() ? pile->goldValue : 0;
  for (const Ref<TreasureChestServer>& chest : server.treasureChests) {
    // This relies on the order of the states: from EmitGold on, the chest's gold is no longer
    // counted as its own.
    total += chest->GetState() < TreasureChestState::EmitGold ? chest->goldValue : 0;
  }
  // The first frame has no earlier total to compare with.
  if (lastTotalGold) EXPECT_EQ(total, *lastTotalGold + brought);
  lastTotalGold = total;
  EXPECT_EQ(rule.totalGetGold.Value().value, ofPlayers);
}

// Every knock-out is somebody's kill, unless a drone has done it. One by a player's own hand may be.
void Invariants::CheckKills() const {
  // The sum of all kills must lie between two bounds. With three players knocked out by others and
  // one by its own hand, it has to be 3 or 4.
  int32_t kills = 0, byOthers = 0, byThemselves = 0;
  for (const Ref<PlayerServer>& player : server.players) {
    kills += player->result.killNum;
    if (player->IsEnemy() || !player->IsKnockOut() || !player->causeOfDying) continue;
    // There is no killer if the owner of the attack isn't a player, and then neither bound grows.
    const Ref<PlayerServer> killer = server.GetPlayer(player->causeOfDying->ownerObjectId);
    if (killer == player) ++byThemselves;
    if (killer && killer != player) ++byOthers;
  }
  EXPECT_GE(kills, byOthers);
  EXPECT_LE(kills, byOthers + byThemselves);
}

// --- A player ---

void Invariants::CheckLife(const PlayerServer& player, Trail& trail) const {
  const PlayerStatus& status = player.status;
  const bool isDead = player.GetState() == PlayerStateId::Dead;
  // Before play starts, this and the next line together demand exactly full life.
  EXPECT_GE(status.hp.Value(), rule.IsPlaying() ? 0 : status.maxHp.Value()) << Describe(player);
  EXPECT_LE(status.hp.Value(), status.maxHp.Value()) << Describe(player);
  // Life at zero and the state Dead have to arrive in the same frame, in either direction.
  EXPECT_EQ(status.hp.Value() == 0, isDead) << Describe(player);
  EXPECT_GE(status.gold.Value(), 0) << Describe(player);
  for (const Battle::StatusEffect& effect : player.statusEffects) {
    // An effect may overrun its duration by two frames before that counts as a failure.
    EXPECT_TRUE(effect.IsInfinite() || effect.timeCount <= effect.duration + 2 * Time::Delta())
        << "status effect " << int(effect.type) << " outlives its time on " << Describe(player);
  }
  // The rest doesn't hold for enemies, who may come back after a knock-out.
  if (player.IsEnemy()) return;
  EXPECT_LE(status.gold.Value(), player.result.maxGetGold) << Describe(player);
  EXPECT_TRUE(isDead || !trail.wasDead) << Describe(player) << " has come back to life";
  trail.wasDead = isDead;
}

bool Invariants::IsInside(const Vec3& at) const {
  constexpr float Lowest = -2, Highest = 100;
  // The stage is a square around the origin: a size of 200 allows -100 to 100 on x and z, edges
  // included.
  const float edge = battle.stageSettings->size / 2;
  return std::abs(at.x) <= edge && std::abs(at.z) <= edge && at.y >= Lowest && at.y <= Highest;
}

// Enemies may stand guard. Everybody else has to leave the bus, and keep moving unless it is breaking a chest or goes
// on hitting its rivals.
void Invariants::CheckPlace(const PlayerServer& player, Trail& trail) const {
  constexpr float LongestRestSeconds = 30;
  if (player.IsKnockOut()) return;
  const Vec3 at = player.GetOwnerPosition();
  const bool isOnBus = player.GetState() == PlayerStateId::Invisible;
  EXPECT_TRUE(isOnBus || IsInside(at)) << Describe(player) << " is outside the world";
  const Ref<TreasureChestServer> chest = player.attackTarget.As<TreasureChestServer>();
  // The life of the chest is stored in each frame with a chest as target, and breaking means that
  // it is lower than the stored one. Without such a target the old value stays.
  const bool isBreaking = chest && std::exchange(trail.chestHp, chest->hp) > chest->hp;
  const int32_t dealtDamage = player.result.totalDoDamage;
  // Both exchanges stand before the condition below, where a short circuit could skip them and
  // leave old values behind.
  const bool isHitting = std::exchange(trail.dealtDamage, dealtDamage) < dealtDamage;
  // The resting place stays put until the player is more than 1 away from it, so slow steps add
  // up: three of 0.4 in one direction make 1.2 and start a new rest. Pacing to and fro within that
  // distance still counts as resting. Movement on the bus doesn't count.
  if (player.IsEnemy() || isBreaking || isHitting || (!isOnBus && glm::distance(at, trail.restingPlace) > 1)) {
    trail.restingPlace = at;
    trail.restingSince = playedSeconds;
  }
  EXPECT_LT(playedSeconds - trail.restingSince, LongestRestSeconds) << Describe(player) << " is stuck";
}

// --- The client ---

void Invariants::CheckSnapshot() {
  const Packet::Shared<Packet::WorldSnapshot> received = battle.battleClient->Link().NewestSnapshot();
  const Packet::WorldSnapshot* sent = server.Snapshots().SnapshotOfAge(0);
  // The two ends are comparable only when they hold the same frame. Other frames are passed over,
  // and snapshotChecks tells how often the comparison took place.
  if (!received || !sent || received->frame != sent->frame) return;
  EXPECT_TRUE(*received->battleSync == *sent->battleSync);
  // The chests must be complete. For the other lists, ExpectSameRecords lets the client have
  // fewer.
  EXPECT_EQ(received->treasureChestSyncs.size(), sent->treasureChestSyncs.size());
  ExpectSameRecords(received->playerSyncs, sent->playerSyncs);
  ExpectSameRecords(received->droneSyncs, sent->droneSyncs);
  ExpectSameRecords(received->bulletSyncs, sent->bulletSyncs);
  ExpectSameRecords(received->itemSyncs, sent->itemSyncs);
  ExpectSameRecords(received->treasureChestSyncs, sent->treasureChestSyncs);
  ++snapshotChecks;
}

// Far players are reported seldom, so a copy is compared only when a record has just reached it.
void Invariants::CheckMirror(const PlayerServer& player, Trail& trail) {
  const auto shownOf = [](const PlayerShared& each) {
    return Shown(each.status.gold.Value(), each.status.level.Value(), each.status.maxHp.Value());
  };
  const float now = playedSeconds;
  // The server's values of the past second are kept, because a copy lags behind. If gold rose from
  // 100 to 150 half a second ago, a copy that shows 100 still passes.
  trail.lastSecond.emplace_back(now, shownOf(player));
  while (trail.lastSecond.front().first < now - 1) trail.lastSecond.pop_front();
  const Ref<PlayerClient> copy = battle.battleClient->GetPlayer(player.GetObjectId());
  // The exchange comes before the test of the time, so records that arrive in the first second are
  // noted too. They aren't compared, as the history doesn't span a full second yet.
  if (!copy || std::exchange(trail.lastSyncTime, copy->lastSyncTime) == copy->lastSyncTime || now < 1) return;
  // Any moment of that second will do, but gold, level and full life must all stem from the same
  // one.
  EXPECT_THAT(trail.lastSecond, testing::Contains(testing::Pair(testing::_, shownOf(*copy)))) << Describe(player);
  ++mirrorChecks;
}

// --- The end ---

void Invariants::CheckFinish() const {
  // Without these two, a battle in which nothing was ever compared would pass.
  EXPECT_GT(mirrorChecks, 0);
  EXPECT_GT(snapshotChecks, 0);
  EXPECT_EQ(server.Link().Dropped(), Packet::DropCounts());
  EXPECT_EQ(battle.battleClient->Link().Dropped(), Packet::DropCounts());

  const Packet::WorldSnapshot& last = *server.Snapshots().SnapshotOfAge(0);
  for (const Ref<PlayerClient>& copy : battle.battleClient->players) {
    const Packet::PlayerSync* sent = FindPlayerSync(last, copy->GetObjectId());
    // A failure here ends the method, so the remaining copies go unchecked.
    ASSERT_TRUE(sent);
    SCOPED_TRACE(fmt::format("the copy of player {}", sent->objectId));
    EXPECT_EQ(copy->status.gold.Value(), sent->gold);
    EXPECT_EQ(copy->status.level.Value(), sent->level);
    EXPECT_EQ(int32_t(copy->status.hp.Value()), sent->hp);
    // A copy's own state says whether it attacks or flies.
    constexpr int32_t OwnFlags = int32_t(PlayerFlag::Attack) | int32_t(PlayerFlag::Flying);
    // Setting both flags on both sides removes them from the comparison.
    EXPECT_EQ(copy->flag.ToInt32() | OwnFlags, sent->flag | OwnFlags);
    // The copy of an enemy who has come back learns that only when it is in view.
    if (!copy->IsEnemy()) EXPECT_EQ(copy->IsKnockOut(), sent->state == PlayerStateId::Dead);
  }
}

// The contexts have to be in the order of their ranks. If the second of three missed its target,
// the first gets ResultMvpRank, the second ResultRankOutOfRange and the third the rank after the
// first's. The highest gold decides, not what is left at the end.
void Invariants::CheckResult() const {
  std::set<int32_t> ids;
  int32_t next = Ranking::ResultMvpRank;
  for (const Battle::UserContext& context : battle.userContexts) {
    const Packet::PlayerResult& result = context.result;
    ids.insert(result.objectId);
    const bool hasReachedTarget = result.highestGold >= Ranking::GetPlayerRankInValue(context.userData.battleRankId);
    EXPECT_EQ(result.rank, hasReachedTarget ? next++ : Ranking::ResultRankOutOfRange);
    EXPECT_EQ(result.isMvp, result.rank == Ranking::ResultMvpRank);
  }
  // The set drops duplicates, so the two sizes agree only if no object id occurs twice among the
  // results.
  EXPECT_EQ(std::ssize(ids), rule.joinedUserCount);
  EXPECT_EQ(ids.size(), battle.userContexts.size());
}

}  // namespace Qel
