/*
 * Collects figures about one battle in a map of named counters and turns them into text. The
 * constructor hooks into the damage and card events of the players, and Update, called once per
 * frame, samples habits and drama about once per second. Line and Counts also read the battle's
 * userContexts, so they belong after the results have been filled in. Line gives one sentence
 * about the match, while Counts gives a line for each counter, with the figures of the local user
 * added by CountUser.
 */
#include "tests/battle/soak/MatchTally.h"

#include <set>

#include "battle/client/BattleClient.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/result/Ranking.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/status/Card.h"
#include "engine/base/Hash.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {

namespace {

using Outcomes = std::vector<Battle::UserContext>;

int GangOf(const Battle::UserData& user) { return int(user.characterCustomData->characterId); }

std::string GangKey(const Battle::UserData& user, std::string_view what) {
  return fmt::format("gang.{}.{}", GangOf(user), what);
}

int32_t Total(const Outcomes& outcomes, int32_t Packet::PlayerResult::* counter) {
  int32_t total = 0;
  for (const Battle::UserContext& outcome : outcomes) total += outcome.result.*counter;
  return total;
}

// A negative takeOffTime means that the player hasn't taken off yet.
bool IsAfoot(const Ref<PlayerServer>& player) {
  return !player->IsEnemy() && !player->IsKnockOut() && player->takeOffTime >= 0;
}

bool HasPlace(const Battle::UserContext& outcome) { return Ranking::HasPlace(outcome.result); }

}  // namespace

// Only players who exist by now are watched. The handlers hold this tally and the player by
// reference, so both must live as long as the events can fire.
MatchTally::MatchTally(StateBattle& battle) : battle(battle) {
  for (const Ref<PlayerServer>& player : battle.battleServer->players) Watch(*player);
}

void MatchTally::Watch(PlayerServer& player) {
  player.onDamage.Add(this, [this, &player](PlayerShared&, const AttackParam& attack) {
    const Ref<PlayerServer> attacker = battle.battleServer->GetPlayer(attack.ownerObjectId);
    // Damage by one's own hand or during invincibility appears in no counter.
    if (attacker == &player || player.IsInvincible()) return;
    if (battle.battleClient->IsLocalPlayer(player.GetObjectId())) {
      // An attack whose owner isn't a player is put down to a drone.
      ++counts[!attacker ? "user.hitBy.drone" : attacker->IsEnemy() ? "user.hitBy.enemy" : "user.hitBy.bot"];
    }
    // The victim's first fight is noted whoever has hit it, but the attacker's only if it isn't an
    // enemy.
    NoteFight(player);
    if (!attacker || attacker->IsEnemy()) return;
    NoteFight(*attacker);
    NoteHit(player, *attacker, attack);
    // Some weapons' hits are marked as a gang action's, so both kinds count.
    ++counts[GangKey(attacker->userData, attack.Has(AttackAttr::GangSkill) ? "skillHits" : "hits")];
  });
  for (const Own<Battle::Card>& card : player.cards) {
    if (!card->data) continue;
    // References into a std::map stay valid when other entries are added, so the handler can keep
    // this one. The lookup also creates the entry, so a card that is never used is reported with
    // 0.
    double& uses = counts[fmt::format("card.{}.used", card->data->id())];
    card->onStateChanged.Add(this, [&uses](int32_t, CardState state, CardState previous) {
      // Only the change into InUse counts, not a repeated report of the same state.
      if (state == CardState::InUse && previous != state) ++uses;
    });
  }
}

void MatchTally::NoteHit(const PlayerServer& player, const PlayerServer& attacker, const AttackParam& attack) {
  ++counts["hits"];
  if (attacker.teamId != player.teamId) return;
  // The skill is tested first, so an attack with both marks counts as a skill hit.
  ++counts[attack.Has(AttackAttr::GangSkill)    ? "mates.skillHits"
           : attack.Has(AttackAttr::GangAction) ? "mates.actionHits"
                                                : "mates.weaponHits"];
  // The same hit has already been counted in Watch as one by a bot, so this number is a part of
  // that one.
  if (battle.battleClient->IsLocalPlayer(player.GetObjectId())) ++counts["user.hitBy.mate"];
}

void MatchTally::NoteFight(const PlayerServer& player) {
  // Only the first fight is kept, as try_emplace leaves an existing entry alone. A take-off at 12
  // and a first hit at 20 give 8 seconds.
  if (player.takeOffTime >= 0) secondsToFight.try_emplace(player.GetObjectId(), battle.Time() - player.takeOffTime);
}

void MatchTally::Update() {
  const StateBattleTeamSurvival& rule = *battle.RuleAs<StateBattleTeamSurvival>();
  // True in the frame that crosses a whole second: from 4.98, a step of 0.03 leads to 5.01. A
  // frame longer than a second still gives one sample.
  if (std::floor(length + Time::Delta()) > std::floor(length)) {
    NoteHabits();
    NoteDrama();
  }
  length += Time::Delta();
  // A negative time stands for a chest that is still whole, so only the first moment without it is
  // stored.
  if (greatChestTime < 0 && !battle.battleServer->IsGreatTreasureChestExist()) greatChestTime = length;
  // With a maximum of 240 seconds, the living are counted at 60, 120 and 180. Counts adds the
  // fourth number from the results.
  if (quartersCounted < 3 && length >= rule.timeOfRobberyPhase.Value().max * float(quartersCounted + 1) / 4) {
    counts[fmt::format("alive.{}", ++quartersCounted)] = rule.alivePlayerCount.Value().value;
  }
}

void MatchTally::NoteHabits() {
  constexpr float Still = 0.3f, Step = 1.5f, CrowdRadius = 6;
  ptrdiff_t largestCrowd = 0;
  for (const Ref<PlayerServer>& player : battle.battleServer->players) {
    if (!IsAfoot(player)) continue;
    const Vec3 here = player->GetOwnerPosition();
    // The player is at distance 0 from itself, so the smallest crowd is 1.
    largestCrowd = std::max(largestCrowd, std::ranges::count_if(battle.battleServer->players, [&](const auto& other) {
                              return IsAfoot(other) && glm::distance(other->GetOwnerPosition(), here) < CrowdRadius;
                            }));
    // The trail holds the places of the last two samples. A new player starts with the present
    // place in both and isn't judged yet.
    const auto [trail, isNew] = lastPlaces.try_emplace(player->GetObjectId(), std::array{here, here});
    auto& [before, earlier] = trail->second;
    if (!player->attackTarget && player->IsBot() && !isNew) {
      ++counts["habit.seconds"];
      // A comparison adds 0 or 1, which also creates the entry when it is false. Someone at 0,
      // then at 2, then at 0 again has gone back: 2 is more than Step from the last place, and 0
      // is less than Still from the one before.
      counts["habit.still"] += glm::distance(here, before) < Still;
      counts["habit.back"] += glm::distance(here, before) > Step && glm::distance(here, earlier) < Still;
    }
    // The places move on even for those who weren't judged, so the next sample compares with fresh
    // ones.
    earlier = std::exchange(before, here);
  }
  ++counts["crowd.seconds"];
  counts["crowd.largest"] += double(largestCrowd);
}

void MatchTally::NoteDrama() {
  // An act lasts half a minute, counted from 0: at 65 seconds it is act 2.
  const std::string act = fmt::format("act.{}.", int(length / 30));
  const Ref<PlayerServer> former = std::exchange(richest, battle.battleServer->GetRichestPlayer());
  // The first leader is no change of lead, but losing the leader without a successor is.
  counts[act + "leads"] += former && richest != former;
  for (const Ref<PlayerServer>& player : battle.battleServer->players) {
    if (!IsAfoot(player)) continue;
    float nearest = std::numeric_limits<float>::max();
    for (const Ref<PlayerServer>& other : battle.battleServer->players) {
      if (!IsAfoot(other) || other->teamId == player->teamId) continue;
      nearest = std::min(nearest, glm::distance(other->GetOwnerPosition(), player->GetOwnerPosition()));
    }
    // A player without a rival afoot has no distance to report and is left out of the seconds too.
    if (nearest == std::numeric_limits<float>::max()) continue;
    const Ref<PlayerServer> opponent = player->attackTarget.As<PlayerServer>();
    ++counts[act + "seconds"];
    counts[act + "fighting"] += opponent && !opponent->IsEnemy();
    counts[act + "distance"] += nearest;
    if (player != richest) continue;
    ++counts[act + "richestSeconds"];
    counts[act + "richestDistance"] += nearest;
  }
}

float MatchTally::MedianSecondsToFight() const {
  std::vector<float> seconds;
  for (const auto& [id, each] : secondsToFight) seconds.push_back(each);
  std::ranges::sort(seconds);
  // An even number gives the upper of the two middle values: 3, 5, 8 and 20 give 8. Without any
  // fight, the length of the match stands in.
  return seconds.empty() ? length : seconds[seconds.size() / 2];
}

std::string MatchTally::Line() const {
  using Result = Packet::PlayerResult;
  const Outcomes& outcomes = battle.userContexts;
  // The digest is a hash of these figures, so a difference in any player's result almost surely
  // changes it.
  std::string all;
  for (const Battle::UserContext& each : outcomes) {
    const Result& result = each.result;
    all += fmt::format("{} {} {} {} {} {};", result.objectId, result.rank, result.gold, result.killNum,
                       result.totalDoDamage, result.movedDistance);
  }
  // The first context is taken for the winner, so the list must not be empty and has to start with
  // the best.
  return fmt::format(
      "winner gang {} with ${}, {} kills, {} chests, {} cards, {} skills, {:.0f} s, first fight {:.0f} s, "
      "{} of {} ranked, great chest {}, digest {:08x}",
      GangOf(outcomes.front().userData), outcomes.front().result.gold, Total(outcomes, &Result::killNum),
      Total(outcomes, &Result::atmDestroyedCount) + Total(outcomes, &Result::transportCarDestroyedCount),
      Total(outcomes, &Result::bulletUsedCount), Total(outcomes, &Result::gangSkillUsedCount), length,
      MedianSecondsToFight(), std::ranges::count_if(outcomes, HasPlace), outcomes.size(),
      greatChestTime < 0 ? "whole" : fmt::format("at {:.0f} s", greatChestTime), uint32_t(NameHash(all)));
}

// How the user did, if there is one.
void MatchTally::CountUser(std::map<std::string, double>& all) const {
  const Ref<LocalPlayer> user = battle.battleClient->localPlayer;
  if (!user) return;
  // The user must have a context, since the search result is used without a test.
  const Battle::UserContext& outcome = *std::ranges::find(battle.userContexts, user->GetObjectId(),
                                                          [](const auto& each) { return each.result.objectId; });
  const Packet::PlayerResult& result = outcome.result;
  const float matchTime = BattleParams().teamBattle.robberyPhaseTime;
  // The time of death counts only for the dead. Survivors get the full robbery time, even if the
  // match ended sooner.
  const float seconds = result.isDead ? result.deadTime : matchTime;
  all["user.matches"] = 1;
  all["user.seconds"] = seconds;
  all["user.beyondHalf"] = seconds > matchTime / 2;
  all["user.survived"] = !result.isDead;
  all["user.ranked"] = HasPlace(outcome);
  all["user.topTen"] = result.rank <= 10;
  all["user.won"] = result.isMvp;
  all["user.gold"] = result.highestGold;
  all["user.lost"] = result.selfDroppedGold;
  all["user.metres"] = result.movedDistance;
  all["user.kills"] = result.killNum;
  all["user.withKill"] = result.killNum > 0;
  all["user.chests"] = result.atmDestroyedCount + result.transportCarDestroyedCount;
  all["user.damage"] = result.totalDoDamage;
  all["user.skills"] = result.gangSkillUsedCount;
}

std::string MatchTally::Counts() const {
  // A copy is extended, so calling this again doesn't add the results twice.
  std::map<std::string, double> all = counts;
  CountUser(all);
  // When the lines of several matches are added up, this one gives the number to divide by.
  all["matches"] = 1;
  all["seconds"] = length;
  all["long"] = length > BattleParams().teamBattle.robberyPhaseTime / 2;
  all["secondsToFight"] = MedianSecondsToFight();
  all["greatChest"] = greatChestTime >= 0;
  for (const Battle::UserContext& each : battle.userContexts) {
    const Packet::PlayerResult& result = each.result;
    ++all["players"];
    all["ranked"] += HasPlace(each);
    all["alive.4"] += !result.isDead;
    ++all[GangKey(each.userData, "played")];
    all[GangKey(each.userData, "won")] += result.isMvp;
    all[GangKey(each.userData, "survived")] += !result.isDead;
    all[GangKey(each.userData, "kills")] += result.killNum;
    all[GangKey(each.userData, "damage")] += result.totalDoDamage;
    all[GangKey(each.userData, "gold")] += result.highestGold;
    all[GangKey(each.userData, "actions")] += result.gangActionUsedCount;
    all[GangKey(each.userData, "skills")] += result.gangSkillUsedCount;
  }
  for (const Ref<PlayerServer>& player : battle.battleServer->players) {
    if (player->IsEnemy() || !player->causeOfDying) continue;
    const Ref<PlayerServer> killer = battle.battleServer->GetPlayer(player->causeOfDying->ownerObjectId);
    ++all["knockOuts"];
    // A knock-out by a drone or by one's own hand counts above, but not as a mate's.
    all["mates.knockOuts"] += killer && killer != player && killer->teamId == player->teamId;
  }
  std::string lines;
  // The map is sorted, so the lines come in the order of their names.
  for (const auto& [name, count] : all) lines += fmt::format("count {} {}\n", name, count);
  return lines;
}

}  // namespace Qel
