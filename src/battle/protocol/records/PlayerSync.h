#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"
#include "battle/protocol/records/AttackParam.h"
#include "battle/protocol/records/KeyInput.h"
#include "battle/protocol/records/UserData.h"
#include "battle/protocol/values/CardState.h"
#include "battle/protocol/values/PlayerFlags.h"
#include "battle/protocol/values/PlayerStateId.h"

namespace Qel::Packet {

// One player, bot or enemy in a snapshot.
struct PlayerSync {
  static constexpr MessageType Type = MessageType::PlayerSync;

  Shared<UserData> userData;  // absent for a player without a user
  int32_t teamId = 0;
  int32_t objectId = 0;
  int32_t localTimeCount = 0;
  Maybe<Vec3> position;
  Half rotationY;
  Maybe<Vec2> lookPointEulerAngles;  // absent until its client has sent some
  int32_t attackTargetId = 0;        // -1 for none
  Maybe<KeyInput> key;
  int32_t enemyType = 0;  // -1 for a player character
  PlayerStateId state{};
  int32_t stateCount = 0;
  int32_t flag = 0;               // of PlayerFlag
  int32_t stateEmotionIndex = 0;  // never filled
  int32_t shield = 0;             // never filled
  int32_t hp = 0;
  int32_t maxHp = 0;
  int32_t stamina = 0;
  int32_t ammo = 0;
  int32_t level = 0;
  int32_t specialSkillPower = 0;
  List<int32_t> weaponParams;  // each weapon and skill gives these three lists its own meaning
  List<int32_t> gangActionParams;
  List<int32_t> specialSkillParams;
  List<Shared<StatusEffect>> statusEffects;
  Shared<AttackParam> causeOfDying;  // only while knocked out
  List<CardState> cardStates;        // these three by card slot
  List<float> cardEnergies;
  List<bool> cardSeals;
  int32_t gold = 0;
  int32_t realtimeRank = 0;  // from 1; 0 for enemies
  int32_t highestGold = 0;
  int32_t teamRemainCnt = 0;
  int32_t teamMemberCnt = 0;
  int32_t busRouteIndex = 0;

  bool operator==(const PlayerSync&) const = default;
};

}  // namespace Qel::Packet
