#pragma once

#include "battle/attack/AttackServer.h"
#include "battle/objects/Bullet.h"
#include "battle/weapons/GangSkill.h"

// Majestic Rose's special skill calls a helicopter. It hovers over one place, and attacks the players around that with
// its gun and with missiles.
namespace Qel {

class BulletHeliServer;

struct SummonHeliData : SpecialSkillBase {
  struct AttackSetting {
    void Fields(FieldVisitor& f) {
      f("attackRandomOffset", attackRandomOffset);
      f("attackInterval", attackInterval);
      f("hitInterval", hitInterval);
      f("radius", radius);
      f("duration", duration);
      hit.BasicAttackFields(f);
    }

    Vec3 Scatter(Vec3 point) const;

    Vec3 attackRandomOffset;  // how far a shot may stray to each side
    float attackInterval = 0;
    float hitInterval = 0;
    float radius = 0;
    float duration = 0;  // of a hit's volume
    HitData hit;
  };

  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("startOffset", startOffset);
    f("hoveringHeight", hoveringHeight);
    f("descendingTime", descendingTime);
    f("summonTime", summonTime);
    f("ascendingTime", ascendingTime);
    f("range", range);
    f("attackAngle", attackAngle);
    f("rotateSpeed", rotateSpeed);
    f("gatlingGun", gatlingGun);
    f("fxBullet", fxBullet);
    f("fxMuzzle", fxMuzzle);
    f("fxWallHit", fxWallHit);
    f("missileAttackMinRadius", missileAttackMinRadius);
    f("missileRadius", missileRadius);
    f("missileSpeed", missileSpeed);
    f("missileExplosion", missileExplosion);
    f("fxMissileMuzzle", fxMissileMuzzle);
  }

  Vec3 startOffset;  // where it appears, from the owner
  float hoveringHeight = 0;
  float descendingTime = 1;
  float summonTime = 0;  // from its arrival
  float ascendingTime = 1;
  float range = 0;        // around the ground below it
  float attackAngle = 0;  // it turns towards a target that is further to the side
  float rotateSpeed = 0;
  AttackSetting gatlingGun;
  Game::Fx fxBullet;
  Game::Fx fxMuzzle;
  Game::Fx fxWallHit;
  float missileAttackMinRadius = 0;  // missiles are aimed no nearer to the ground below it
  float missileRadius = 0;
  float missileSpeed = 0;
  AttackSetting missileExplosion;
  Game::Fx fxMissileMuzzle;
};

const SummonHeliData& HeliDataOf(const Bullet& bullet);

class SpecialSkillSummonHeliServer final : public GangSkill {
 public:
  static SpecialSkillSummonHeliServer& Of(const Bullet& bullet);

  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override;
  // The volume of a shot or an explosion, still without a shape.
  Ref<AttackServer> Strike(const SummonHeliData::AttackSetting& setting, const Vec3& position, const Quat& rotation);

 private:
  Ref<BulletHeliServer> heli;  // the latest
};

// On the server. It flies straight ahead.
void LaunchHeliMissile(PlayerShared& owner, const RigidPose& start);

}  // namespace Qel
