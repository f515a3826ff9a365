#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/game/Character.h"
#include "core/game/Chat.h"

namespace common {
class BattleBullet;
class BattleRank;
}  // namespace common

namespace Qel::Battle {

// The team that a user formed in the lobby. Its members fight on one side.
struct TeamInfo {
  int64_t teamId = 0;  // 0 for a player without one, or who is alone in it
};

// One participant of a battle: who they are and what they bring. A plain value, which the home fills and hands to the
// battle; Packet::UserData is the share of it that travels.
struct UserData {
  // Whether a hosted battle server has a seat for this user.
  bool IsUsingGameLift() const;

  int64_t userId = 0;  // the home server's; 0 for the computer's enemies
  std::string name;
  int32_t iconId = 0;
  std::string gameSessionId;
  std::string playerSessionId;
  std::optional<Game::Character> characterCustomData;

  // By card slot. The last two may be longer than the first.
  std::vector<int32_t> cardIds;
  std::vector<int32_t> cardLevels;
  std::vector<int32_t> cardLimitBreakCounts;
  std::vector<std::shared_ptr<const ::common::BattleBullet>> bulletList;  // never sent to the battle server

  std::vector<Game::Chat::Data> greetingChat;
  std::vector<Game::Chat::Data> emotion;
  std::optional<TeamInfo> teamInfo;

  std::shared_ptr<const ::common::BattleRank> battleRank;  // may be null; the three below repeat it
  int32_t battleRankId = 0;
  int32_t battlePoint = 0;
  int32_t bestRankId = 0;
};

}  // namespace Qel::Battle
