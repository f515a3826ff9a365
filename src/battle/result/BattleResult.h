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
  // How the battle has ended for the viewer. The rules so far know only Success and Leave.
  enum class ResultType { Invalid, Success, Timeup, GameOver, Leave };

  explicit BattleResult(StateBattle& battle);
  ~BattleResult() override;

  // The battle is over. Only the first start of either kind counts.
  void StartOverallResult(Occasion occasion = Occasion::Match);
  // The viewer, who is knocked out, leaves a battle that goes on.
  void StartExitResult();

  // Shows the banner that ends the fight, and waits. Only Success and Timeup have one. It stays until the fade-out
  // ends.
  Task<> Routine_BattleEndWait(ResultType resultType);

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

  // The player gets home even if `sequence` fails.
  Task<> ExitOnFailure(Task<> sequence);
  Task<> RunOnClient(Occasion occasion);
  Task<> GameEnd_FadeOut() const;
  Task<> SetResultUIAndObjects(Occasion occasion, int32_t targetId);
  Task<> RunExit();
  // Returns the object id of the player whose result is shown. If `canLookAround`, a user who plays can still turn the
  // camera, until the cockpit retires.
  Task<int32_t> StopTheFight(bool canLookAround);
  Task<> CollectResults();

  const Ref<StateBattle> battle;
  Own<VictoryScene> victoryScene;
  Own<ResultScreens> screens;
  std::vector<Ref<PlayerServer>> inBattleRankingDeadPlayers;  // in the order of their deaths
  bool isBattleResultFadeOutCompleted = false;
  bool isServerRebootCountdownOk = false;
};

}  // namespace Qel
