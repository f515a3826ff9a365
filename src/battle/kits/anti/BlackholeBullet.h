#pragma once

#include "battle/weapons/GangSkill.h"

// Anti's special skill loads the sniper rifle with one shot that opens a black hole. The hole draws every other player
// towards its centre, and hurts them again and again. The owner's status effect BlackholeBullet says that it is loaded.
namespace Qel {

struct BlackholeBulletData : SpecialSkillBase {
  void Fields(FieldVisitor& f);

  float range = 0;  // of the shot
  float radius = 0;
  float pullForce = 0;  // metres a second
  float duration = 0;
  HitData hit;
  float hitInterval = 0;
  Game::Fx fxReload;  // while it is loaded
  Game::Fx fxBullet;
  Game::Fx fxMuzzle;
};

// Null unless the player's rifle is loaded with a black hole.
const BlackholeBulletData* LoadedBlackhole(const PlayerShared& player);

class SpecialSkillBlackholeBulletServer final : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t index, float powerRate, int32_t attr) override;
  // Uses the loaded shot up, and opens the hole there.
  void Fire(const Vec3& position);

 private:
  int32_t loadedEffectId = -1;
};

}  // namespace Qel
