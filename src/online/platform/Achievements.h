#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/object/Asset.h"
#include "engine/platform/IGamesService.h"

namespace Qel {

class FieldVisitor;

namespace Achievements {

enum class AchievementType : int { Mission };

// One row of the table.
struct AchievementData {
  void Fields(FieldVisitor& f);
  const std::string& OsAchievementId() const { return androidId; }

  int achievementId = 0;  // the game's own
  std::string iosId;
  std::string androidId;
  AchievementType type = AchievementType::Mission;
  int targetId = 0;
};

// The table, which the PlatformServiceManager holds.
struct AchievementSettings : Asset {
  void Fields(FieldVisitor& f);

  std::vector<AchievementData> achievements;
};

// What the games service knows of one row.
struct AchievementState : GamesAchievement {
  int achievementId = 0;
};

using AchievementStates = std::map<int, AchievementState>;  // by the game's id

}  // namespace Achievements
}  // namespace Qel
