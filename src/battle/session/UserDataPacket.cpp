/*
 * Converts a participant to the record that travels and back. Session ids, bullets, greetings and
 * emotions have no place in the packet, so they come back empty. The rank travels as three plain
 * numbers, from which the receiver builds a new rank object.
 */
#include "battle/session/UserDataPacket.h"

#include "proto/common.pb.h"

namespace Qel::Battle {

// When battleRank is set, its values win over the three plain fields, even if those differ.
Packet::UserData ToPacket(const UserData& user) {
  Packet::UserData packet{
      .userId = user.userId,
      .name = user.name,
      .iconId = user.iconId,
      .revolverData = Packet::RevolverData{user.cardIds, user.cardLevels, user.cardLimitBreakCounts},
      .battleRankId = user.battleRank ? user.battleRank->rankid() : user.battleRankId,
      .battlePoint = user.battleRank ? user.battleRank->point() : user.battlePoint,
      .bestRankId = user.battleRank ? user.battleRank->bestrankid() : user.bestRankId,
      .teamInfo = Packet::TeamInfo{user.teamInfo.value_or(TeamInfo{}).teamId}};
  if (user.characterCustomData) packet.characterData = Packet::CharacterData::FromData(*user.characterCustomData);
  return packet;
}

// Fills both the rank object and the plain fields from the same numbers, so they start out equal.
UserData FromPacket(const Packet::UserData& packet) {
  const auto rank = std::make_shared<::common::BattleRank>();
  rank->set_rankid(packet.battleRankId);
  rank->set_point(packet.battlePoint);
  rank->set_bestrankid(packet.bestRankId);
  UserData user{.userId = packet.userId,
                .name = packet.name.value_or(""),
                .iconId = packet.iconId,
                .characterCustomData = packet.characterData->ToData(),
                .cardIds = packet.revolverData->ids,
                .cardLevels = packet.revolverData->levels,
                .cardLimitBreakCounts = packet.revolverData->limitBreakCounts,
                .battleRank = rank,
                .battleRankId = packet.battleRankId,
                .battlePoint = packet.battlePoint,
                .bestRankId = packet.bestRankId};
  // ToPacket writes a team record even for a user without one, so an absent teamInfo returns as a
  // present one with teamId 0.
  if (packet.teamInfo) user.teamInfo = TeamInfo{packet.teamInfo->teamId};
  return user;
}

}  // namespace Qel::Battle
