/*
 * Turns the home server's protobuf records into the battle's fighters, and a fighter's result back
 * into a record. Both ToBattleUser overloads start from WithoutCards and append with AddCard; they
 * differ in where the card levels come from. On the way back, Build reads the player's state as it
 * stands and leaves the counters to ToBattleScore.
 */
#include "battle/session/ProtocolExBattle.h"

#include <algorithm>

#include "battle/player/PlayerShared.h"
#include "battle/session/ResultCounters.h"
#include "battle/session/UserData.h"
#include "battle/status/Card.h"
#include "core/helpers/Numbers.h"
#include "online/net/AbsentRecord.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserData.h"
#include "proto/battle.pb.h"
#include "proto/common.pb.h"

namespace Qel::ProtocolEx {
namespace {

constexpr size_t DeckSize = Battle::Card::SlotCount;

// The id is a parameter because the callers read it from different records: the profile, or the
// player entry.
Battle::UserData WithoutCards(int64_t userId, const ::common::Profile& profile, const ::common::Character& character,
                              const ::common::BattleRank& rank) {
  return {.userId = userId,
          .name = profile.name(),
          .characterCustomData = ToBattle(character),
          .battleRank = std::make_shared<::common::BattleRank>(rank),
          .battleRankId = rank.rankid(),
          .battlePoint = rank.point(),
          .bestRankId = rank.bestrankid()};
}

// Pushes to all three lists together, so that one index means the same card in each.
void AddCard(Battle::UserData& fighter, int32_t id, BulletLevel reached) {
  fighter.cardIds.push_back(id);
  fighter.cardLevels.push_back(reached.level);
  fighter.cardLimitBreakCounts.push_back(reached.limitBreakCount);
}

// UserData here is the online singleton, not the Battle::UserData that is being filled.
BulletLevel LevelInCollection(int32_t bulletId) {
  const auto owned = UserData::I()->Bullet->Get(bulletId);
  return owned ? GetBulletLevel(ToBattle(*owned)) : BulletLevel();
}

}  // namespace

Battle::UserData ToBattleUser(const ::common::User& user) {
  const ::common::Profile& profile = QEL_NEED(user, profile);
  Battle::UserData fighter =
      WithoutCards(profile.userid(), profile, QEL_NEED(user, maincaractor), QEL_NEED(user, battlerank));
  for (const auto& bullet : user.mainbullet())
    AddCard(fighter, bullet.bulletid(), LevelInCollection(bullet.bulletid()));

  // Only the level lists are padded; cardIds keeps its real length. Two cards with four slots give
  // two ids and four levels, the last two at the default. The max keeps resize from cutting levels
  // off a deck larger than that.
  const size_t slots = std::max(DeckSize, fighter.cardIds.size());
  fighter.cardLevels.resize(slots, BulletLevel().level);
  fighter.cardLimitBreakCounts.resize(slots, BulletLevel().limitBreakCount);
  return fighter;
}

Battle::UserData ToBattleUser(const ::common::BattleInitInfo_Player& player,
                              const std::vector<::common::BattleBullet>& bullets) {
  Battle::UserData fighter =
      WithoutCards(player.userid(), QEL_NEED(player, profile), QEL_NEED(player, gang), QEL_NEED(player, battlerank));
  // The levels come with the bullets, so the collection is not asked. Nothing is padded: three
  // bullets give three ids and three levels.
  for (const auto& bullet : bullets) AddCard(fighter, bullet.bulletid(), GetBulletLevel(bullet));
  return fighter;
}

::Battle::PlayerScore_BattleScore ToBattleScore(const Battle::ResultCounters& result) {
  ::Battle::PlayerScore::BattleScore score;
  score.set_killcount(result.killNum);
  score.set_maxdollar(result.maxGetGold);
  // A knock-out at 93.7 is sent as 93. The largest float, which a client holds for a fighter still
  // standing, ends as the largest integer.
  score.set_deadtime(Floor(result.deadTime));
  score.set_totaldodamage(result.totalDoDamage);
  score.set_enemydroppedgold(result.enemyDroppedGold);
  score.set_gangactionusedcount(result.gangActionUsedCount);
  score.set_gangskillusedcount(result.gangSkillUsedCount);
  score.set_bulletusedcount(result.bulletUsedCount);
  score.set_atmdestroyedcount(result.atmDestroyedCount);
  score.set_transportcardestroyedcount(result.transportCarDestroyedCount);
  score.set_dronekillnum(result.droneKillNum);
  score.set_elitekillnum(result.eliteKillNum);
  score.set_shieldbreakcount(result.shieldBreakCount);
  score.set_dodgecount(result.dodgeCount);
  score.set_meleeattackcount(result.meleeAttackCount);
  score.set_totalrecovery(Floor(result.totalRecovery));
  score.set_moveddistance(Floor(result.movedDistance));
  score.set_headshotcount(result.headShotCount);
  score.set_chatcount(result.chatCount);
  score.set_emotioncount(result.emoteCount);
  return score;
}

::Battle::PlayerScore Build(const PlayerShared& player) {
  ::Battle::PlayerScore score;
  score.set_userid(player.userData.userId);
  // IsBot alone decides, so any bot is reported as EXIT, not just one that took over from a user.
  score.set_status(player.IsBot() ? ::Battle::PlayerScore::EXIT : ::Battle::PlayerScore::SUCCESS);
  score.set_mvp(player.status.resultIsMvp);
  score.set_rank(player.status.resultRank);
  // The gold held at this moment; maxdollar in the score is the most that was held at once.
  score.set_dollar(player.status.gold.Value());
  score.set_dead(player.IsKnockOut());
  *score.mutable_battlescore() = ToBattleScore(player.result);
  return score;
}

}  // namespace Qel::ProtocolEx
