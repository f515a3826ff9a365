#pragma once

#include <string>
#include <vector>

#include "core/game/Character.h"

namespace Qel {

// One line of a preload pack.
struct PreloadStep {
  enum class Source {
    Directory,  // of the default group, whole
    Single,     // one asset of the default group
    Template,   // a built-in interface template
  };

  Source source;
  std::string path;
  std::string kind;  // of a Single
};
using PreloadList = std::vector<PreloadStep>;

// What an enemy's row of the enemy settings says of its assets.
struct EnemyAssetPaths {
  std::string actionSettingsPath;
  std::string modelPath;
};

// The assets that each screen and battle preloads, in loading order. Assets that don't exist are skipped.
namespace PreloadLists {

PreloadList HomeCommon();
PreloadList BattleCommon();
PreloadList BulletGacha();
PreloadList GangGacha();
// Both throw std::out_of_range for a gang outside the roster.
PreloadList GangForHome(Game::CharacterId id);
PreloadList GangForBattle(const Game::Character& gang, bool includeGangSkillCameraPrefab);
PreloadList Enemy(const EnemyAssetPaths& paths, bool isDrone);

}  // namespace PreloadLists
}  // namespace Qel
