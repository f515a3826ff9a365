#pragma once

#include <map>
#include <optional>
#include <string>

#include "battle/protocol/values/ParticipantType.h"
#include "core/game/Character.h"

namespace Qel::Battle {

// The kind of match. The last two are named only: no rule runs them.
enum class Rule : int32_t { None = -1, Tutorial, Trial, TeamSurvival, Domination, FoxHunting };

// How the client's link to the server is doing.
enum class NetworkCondition { Normal, NoResponse_Level1, NoResponse_Level2, Disconnected };

// What a battle is to be. Whoever starts one hands it to the battle state.
struct Regulation {
  Rule rule = Rule::None;
  ParticipantType participantType = ParticipantType::Player;
  int32_t stageId = 0;
  int32_t bgmId = 0;
  int32_t bgmId2 = 0;  // the music in delivery mode
  int32_t averageRankId = 0;
  int32_t targetRanking = 0;
  bool isOnline = false;  // false: the server's role runs in this process
  bool isUseGameLift = false;
  bool isBattleModeRank = false;
  std::map<int32_t, int32_t> calculatedBattlePoints;  // by finishing place
  std::string popularPlayerName;                      // the wanted player of the greeting screen
  int32_t popularPlayerGangId = 0;
  std::optional<Game::Character> popularPlayerLook;  // of that gang; empty if only the gang is known
  int32_t popularPlayerBattleRankId = 0;
};

}  // namespace Qel::Battle
