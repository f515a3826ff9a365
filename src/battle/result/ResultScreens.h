#pragma once

#include "battle/session/StateBattle.h"

namespace Qel {

class UIBattleResultBase;
class UIBattleResultGetItem;
class UIBattleResultRank;
class UIBattleResultTeamRanking;

// Asks the home server for what the result screens show, and chains them: ranking, rank, reward, home. Only a hosted
// battle moves a rank and pays a reward: any other ends with the ranking.
class ResultScreens : public Object {
 public:
  static constexpr size_t ResultLimitInstantiateObjectPerFrame = 5;

  // `targetId` is the object id of the player whose result is shown.
  ResultScreens(StateBattle& battle, int32_t targetId);

  // Whether the home server keeps a result of this battle for the viewer.
  bool HasHomeResult() const;
  // Null until the home server has answered.
  const StateBattle::ResultResponse& Response() const { return resGetBattleResult; }

  // Makes the three screens, hidden, and sets them up to lead from one to the next.
  Task<> RegisterResultUI();
  // False if the home server's result can't be had, and the battle is left.
  Task<bool> SendGetBattleResult();
  Task<> FillTeamRanking();

  // Each shows its first screen. The last screen leaves the battle, and one that can't be filled is skipped.
  void ShowTeamRanking() const;
  // Offline, the rank stays as it is and there is no reward.
  Task<> ShowRankAndReward();
  Task<> ShowTutorialReward();

 private:
  template <class Screen>
  Task<Ref<Screen>> Register(std::string path);
  bool IsAudienceFromStart() const;
  // Null if the battle has no result for the target.
  const Battle::UserContext* TargetContext() const;

  // Empty if the request fails.
  Task<std::vector<int64_t>> SendGetFollowId();
  Task<bool> SendJudgeBattlePlayer();
  void FillRank(const ::common::BattleRank& before, const ::common::BattleRank& after);
  Task<> CreateUIRankAndGetItemResponse();
  Task<> CreateUIGetItemResponse();

  void SetupUI_Entire();
  // Next leaves the battle. The screen stays until the loading screen covers it.
  void LeaveAfter(UIBattleResultBase& last);
  void SetupUI_TeamRanking();
  Task<> JudgeAndLeaveTeamRanking();
  void ExecNextUIAtTeamRanking() const;
  void ExecNextUIAtRank() const;

  const Ref<StateBattle> battle;
  const int32_t targetId;
  Ref<UIBattleResultTeamRanking> uiBattleResultTeamRanking;
  Ref<UIBattleResultRank> uiBattleResultRank;
  Ref<UIBattleResultGetItem> uiBattleResultGetItem;

  StateBattle::ResultResponse resGetBattleResult;
  bool isGetRank = false;  // the rank screen is filled
  bool isGetItem = false;  // the reward screen is filled
  int refusedJudgements = 0;
};

}  // namespace Qel
