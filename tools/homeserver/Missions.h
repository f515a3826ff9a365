#pragma once

#include "engine/base/EnumName.h"
#include "proto/battle.pb.h"
#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// What missions count, by the numbers of the protocol.
enum class MissionTarget : int {
  Match = 0,
  HeadShot = 2,
  Dodge = 3,
  Damage = 5,
  Dollar = 6,
  MeleeAttack = 8,
  DroppedDollar = 9,
  CardUse = 10,
  KnockOut = 11,
  BestPlayer = 12,
  Recovery = 13,
  GangAction = 14,
  SpecialSkill = 15,
  Distance = 18,
  Machine = 19,
  Truck = 20,
  TeamInvitation = 21,
  CardGacha = 22,
  CardBoost = 23,
  OfficialPage = 41,  // this and the next three happen on the client alone
  OfficialVideos = 42,
  GameInvitation = 43,
  GangPage = 44,
  Chat = 47,
  Emotion = 48,
  Post = 73,
  Follow = 74,
  Count  // the last one; nothing counts it
};

// Adds to those of the player's running missions that count it.
void CountMission(Context& context, int64_t userId, MissionTarget target, int64_t amount = 1);
// All that the player did in a match. Call it once for each match.
void CountMatch(Context& context, const ::Battle::PlayerScore& score);
// Completed missions whose reward the player can collect. Some are for members.
int CountMissionRewards(Context& context, int64_t userId);

}  // namespace Qel::Serving

template <>
inline constexpr int Qel::EnumLimit<Qel::Serving::MissionTarget> = static_cast<int>(Qel::Serving::MissionTarget::Count);
