#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/game/Skill.h"
#include "engine/object/Asset.h"

namespace Qel {

class AssetFolder;
class FieldVisitor;

// The tuning that every special skill has. Each kind derives its record from this one, and each record is a file of
// its own in content/served/default/Weapon/SpecialSkills/.
struct SpecialSkillBase : Asset {
  void Fields(FieldVisitor& f);

  float requiredPower = 0;
  bool attachToPlayer = true;  // its camera event moves with the player
  std::string hitSePath;       // when it hits a player; the common sound if it is empty
};

// All records of special skills, by the names of their files. The GameManager holds it.
class SpecialSkillSettings : public Asset {
 public:
  // A status effect that a special skill applies.
  struct Skill {
    void Fields(FieldVisitor& f);

    Game::Skill::Id skillId = Game::Skill::Id::None;
    std::vector<float> param;
  };

  // Throws std::out_of_range if there is no such record.
  static const SpecialSkillBase& Record(std::string_view name);

  void Fields(FieldVisitor& f);

 private:
  AssetRef<AssetFolder> records;
};

}  // namespace Qel
