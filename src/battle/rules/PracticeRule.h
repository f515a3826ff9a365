#pragma once

#include "battle/session/StateBattleRule.h"
#include "battle/stage/SpawnAreas.h"

namespace Qel {

// What the trial and the tutorial share: one player, offline, in a stage that the rule fills, and every join accepted.
class PracticeRule : public StateBattleRule {
 public:
  static constexpr int32_t PlayerTeamId = 1;

  Task<> OnEventJoinRequest(ConnectionId connection, Packet::JoinRequest request) override;

 protected:
  // Makes the local player, lets it join, and fills the stage.
  Task<> Prepare();
  // Whether the server has made the player, and the cockpit shows it.
  bool IsPlayerThere() const;
  void ShowPlayers();

 private:
  RigidPose start;
};

}  // namespace Qel
