#pragma once

#include <vector>

#include "engine/object/Own.h"
#include "engine/task/Task.h"

namespace Qel {

class PlayerServer;
class ResultScreens;
class StateBattle;
class VictoryScene;

// Runs the end of a battle, once. A battle server ranks the players and tells the clients. A client stops the fight,
// shows the victory scene and the result screens, and goes home. The battle state owns it. See docs/results.md.
class BattleResult : public Object {
 public:
  enum class Occasion { Match, Tutorial, TutorialReplay };

  explicit BattleResult(StateBattle& battle);
  ~BattleResult() override;

  // The battle is over. Only the first start of either kind counts.
  void StartOverallResult(Occasion occasion = Occasion::Match);
  // The viewer, who is knocked out, leaves a battle that goes on.
  void StartExitResult();

  // Enemies are ignored.
  void AddDeadPlayerInBattle(PlayerServer& player);
  // The place of a knocked-out player who doesn't stay until the end.
  int32_t ComputeInBattleRankingDeadPlayers(const PlayerServer& player) const;

  // The screen is covered, and the results are final.
  bool IsBattleResultFadeOutCompleted() const { return isBattleResultFadeOutCompleted; }
  // A battle server has given its clients the time to take the result.
  bool IsServerRebootCountdownOk() const { return isServerRebootCountdownOk; }

  // Gives the scores of those who have a user to the battle's host, if it has one. A failure is only logged.
  Task<> ReportScores(std::vector<Ref<PlayerServer>> players);

 private:
  void OnDestroy() override;
  // False if the result has begun before.
  bool Begin();
  void RankServerPlayers();
  Task<> RunOnServer();

  // The player gets home, whatever becomes of `sequence`.
  Task<> ExitAfter(Task<> sequence);
  Task<> RunOnClient(Occasion occasion);
  Task<> RunExit();
  // Returns the object id of the player whose result is shown.
  Task<int32_t> StopTheFight();
  Task<> CollectResults();

  const Ref<StateBattle> battle;
  Own<VictoryScene> victoryScene;
  Own<ResultScreens> screens;
  std::vector<Ref<PlayerServer>> inBattleRankingDeadPlayers;  // in the order of their deaths
  bool isBattleResultFadeOutCompleted = false;
  bool isServerRebootCountdownOk = false;
};

}  // namespace Qel
