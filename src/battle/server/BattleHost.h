#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "battle/protocol/JoinRefusal.h"
#include "battle/session/UserData.h"
#include "engine/task/Task.h"

namespace common {
class BattleInitInfo;
}
namespace Battle {
class MatchSecrets;
class PlayerScore;
class ScoreReport;
}  // namespace Battle

namespace Qel {

// What a battle server knows of its match from whoever has started it: who may join as whom, and where the scores go.
// An offline battle has one only if its bots are named.
class BattleHost : public Object {
 public:
  BattleHost(const ::common::BattleInitInfo& initInfo, const ::Battle::MatchSecrets& secrets);
  ~BattleHost() override;

  // The users who are expected, players and audience.
  int32_t PlayerCount() const;
  int32_t AudienceCount() const;
  int32_t AverageBattlePoint() const;
  std::vector<Battle::UserData> PlannedBots() const;

  // Checks who is asking. Of a user whom the host knows, it puts the host's own record into the request.
  std::optional<Packet::JoinRefusal> Authenticate(Packet::JoinRequest& request) const;

  // Tells the home server that players can join.
  Task<> ReportOpen();
  // Tries for some minutes, so that a home server that restarts loses no reward. Fails after that.
  Task<> ReportScores(std::vector<::Battle::PlayerScore> scores);

 private:
  Task<> Report(::Battle::ScoreReport report);

  const std::unique_ptr<const ::common::BattleInitInfo> initInfo;
  const std::unique_ptr<const ::Battle::MatchSecrets> secrets;
};

}  // namespace Qel
