/*
 * Builds the end-of-battle record of one participant from either side: from the live player, or
 * from a packet that already holds the result. Both ways end in the same pair of user data and
 * result, so later code needn't know the source.
 */
#include "battle/session/UserContext.h"

#include "battle/player/PlayerShared.h"
#include "battle/session/UserDataPacket.h"

namespace Qel::Battle {

// A player who isn't knocked out gets Never as deadTime, whatever time is stored, so deadTime and
// isDead agree.
UserContext UserContext::FromPlayer(const PlayerShared& player) {
  const PlayerResult& done = player.result;
  Packet::PlayerResult result{.userData = ToPacket(player.userData),
                              .objectId = player.GetObjectId(),
                              .teamId = player.teamId,
                              .gold = done.gold,
                              .highestGold = done.maxGetGold,
                              .goldGetTime = done.latestGetGoldTime,
                              .deadTime = player.IsKnockOut() ? done.deadTime : PlayerResult::Never,
                              .selfDroppedGold = done.selfDroppedGold,
                              .rank = player.status.resultRank,
                              .isMvp = player.status.resultIsMvp,
                              .isDead = player.IsKnockOut()};
  CopyCounters(done, result);
  return {player.userData, std::move(result)};
}

UserContext UserContext::FromPacket(const Packet::PlayerResult& packet) {
  return {Battle::FromPacket(*packet.userData), packet};
}

}  // namespace Qel::Battle
