#pragma once

#include "battle/session/StateBattle.h"

namespace Qel {

class UIBattleResultTeamRanking;

// Leads the viewer from one result screen to the next, and asks the home server for what they show. Only a hosted
// battle moves a rank and pays a reward: any other ends with the ranking. The BattleResult owns it.
class ResultScreens : public Object {
 public:
  // `targetId` is the object id of the player whose result is shown.
  ResultScreens(StateBattle& battle, int32_t targetId);

  // Whether the home server keeps a result of this battle for the viewer.
  bool HasHomeResult() const;
  // Null until the home server has answered.
  const StateBattle::ResultResponse& Response() const { return resGetBattleResult; }

  // These two return false if the home server's result can't be had.
  Task<bool> SendGetBattleResult();
  Task<bool> PrepareRanking();

  // Each ends when the viewer has left its last screen. A screen that can't be filled is skipped.
  Task<> ShowMatchResult();
  Task<> ShowRankAndReward();
  Task<> ShowTutorialReward();

 private:
  template <class Screen>
  Task<Ref<Screen>> Register(std::string path);
  bool IsAudienceFromStart() const;
  // Null if the battle has no result for the target.
  const Battle::UserContext* TargetContext() const;
  Task<bool> SendJudgeBattlePlayer();
  Task<> ShowRank();
  Task<> ShowReward();

  const Ref<StateBattle> battle;
  const int32_t targetId;
  StateBattle::ResultResponse resGetBattleResult;
  Ref<UIBattleResultTeamRanking> ranking;
};

}  // namespace Qel
