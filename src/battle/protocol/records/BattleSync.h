#pragma once

#include "battle/protocol/MessageType.h"
#include "battle/protocol/fields/Fields.h"

namespace Qel::Packet {

// The passengers during the opening bus run.
struct BusSync {
  List<int32_t> playerCounts;  // by route

  bool operator==(const BusSync&) const = default;
};

// The state of the whole battle in a snapshot. The times are seconds left.
struct BattleSync {
  static constexpr MessageType Type = MessageType::BattleSync;
  static constexpr int32_t NoTopPlayer = INT32_MIN;

  int32_t progress = 0;  // of the running rule, such as a TeamSurvivalProgress
  float timeOfGreeting = 0;
  float timeOfStartCountDown = 0;
  float timeOfPhase = 0;  // never filled
  float timeOfRobberyPhase = 0;
  float timeOfEscapePhase = 0;  // never filled
  int32_t totalGetGold = 0;
  int32_t highestTotalGetGold = 0;
  int32_t topPlayerObjectId = 0;  // or NoTopPlayer
  int32_t alivePlayerCount = 0;
  int32_t totalPlayerCount = 0;
  Shared<BusSync> busSync;  // only during the bus run
  bool isKingpinMode = false;

  bool operator==(const BattleSync&) const = default;
};

}  // namespace Qel::Packet
