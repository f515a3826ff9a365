#pragma once

#include <deque>
#include <map>
#include <optional>
#include <tuple>

#include "battle/protocol/values/TeamSurvivalProgress.h"
#include "engine/base/Math.h"

namespace Qel {

class BattleServer;
class PlayerServer;
class StateBattle;
class StateBattleTeamSurvival;

// What must hold in every frame of an offline team battle that the audience watches. It remembers as much of the
// earlier frames as that takes, and reports what it finds as failures of the running test.
class Invariants {
 public:
  explicit Invariants(StateBattle& battle);

  // After each frame, from the greeting to the finish.
  void CheckFrame();
  // After the first frame of the finish, which has brought the client everything.
  void CheckFinish() const;
  // When the players are ranked.
  void CheckResult() const;

 private:
  using Shown = std::tuple<int32_t, int32_t, int32_t>;  // gold, level and full life

  // The past of one player.
  struct Trail {
    bool wasDead = false;
    Vec3 restingPlace;
    float restingSince = 0;
    int32_t chestHp = 0;  // of the chest that it attacks
    int32_t dealtDamage = 0;
    int32_t lastSyncTime = 0;
    std::deque<std::pair<float, Shown>> lastSecond;
  };

  void CheckPhase();
  void CheckObjectIds();
  void CheckTeams() const;
  void CheckGold();
  void CheckKills() const;
  void CheckSnapshot();
  void CheckLife(const PlayerServer& player, Trail& trail) const;
  void CheckPlace(const PlayerServer& player, Trail& trail) const;
  void CheckMirror(const PlayerServer& player, Trail& trail);
  bool IsInside(const Vec3& position) const;

  StateBattle& battle;
  BattleServer& server;
  StateBattleTeamSurvival& rule;
  TeamSurvivalProgress lastProgress = TeamSurvivalProgress::Greeting;
  float playedSeconds = 0;  // the rule's own clock jumps ahead when only one team is left
  std::optional<int64_t> lastTotalGold;
  int mirrorChecks = 0;
  int snapshotChecks = 0;
  // These three are by object id.
  std::map<int32_t, const void*> objects;
  std::map<int32_t, int32_t> goldOfTheFallen;
  std::map<int32_t, Trail> trails;
};

}  // namespace Qel
