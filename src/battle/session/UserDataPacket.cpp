#include "battle/session/UserDataPacket.h"

namespace Qel::Battle {

Packet::UserData ToPacket(const UserData& user) {
  Packet::UserData packet{
      .userId = user.userId,
      .name = user.name,
      .iconId = user.iconId,
      .revolverData = Packet::RevolverData{user.cardIds, user.cardLevels, user.cardLimitBreakCounts},
      .battleRankId = user.battleRankId,
      .battlePoint = user.battlePoint,
      .bestRankId = user.bestRankId};
  if (user.characterCustomData) packet.characterData = Packet::CharacterData::FromData(*user.characterCustomData);
  if (user.teamInfo) packet.teamInfo = Packet::TeamInfo{user.teamInfo->teamId};
  return packet;
}

UserData FromPacket(const Packet::UserData& packet) {
  UserData user{.userId = packet.userId,
                .name = packet.name.value_or(""),
                .iconId = packet.iconId,
                .characterCustomData = packet.characterData->ToData(),
                .cardIds = packet.revolverData->ids,
                .cardLevels = packet.revolverData->levels,
                .cardLimitBreakCounts = packet.revolverData->limitBreakCounts,
                .battleRankId = packet.battleRankId,
                .battlePoint = packet.battlePoint,
                .bestRankId = packet.bestRankId};
  if (packet.teamInfo) user.teamInfo = TeamInfo{packet.teamInfo->teamId};
  return user;
}

}  // namespace Qel::Battle
