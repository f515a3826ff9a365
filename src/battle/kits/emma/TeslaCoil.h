#pragma once

#include <vector>

#include "battle/weapons/Weapon.h"

namespace Qel {

class Bullet;

// Emma's main weapon: releasing the aim throws a coil. A coil that has landed shocks and stuns all around it, and
// joins the coil thrown before it with a beam.

// One field or one beam.
struct LightningData {
  void Fields(FieldVisitor& f);
  // Gives a volume of this player's the stun and the times.
  void Charge(AttackServer& volume, const PlayerShared& owner) const;
  // Lays a beam's volume between two points.
  void Stretch(AttackServer& volume, const Vec3& from, const Vec3& to) const;

  float radius = 0;
  float duration = 0;
  float hitInterval = 0;
  float stunDuration = 0;
  HitData hit;
  Game::Fx fx;  // its sound loops
};

struct TeslaCoilData : WeaponData {
  void Fields(FieldVisitor& f);

  float initialVelocity = 0;
  Curve curveAngleToInitialVelocityRate = Curve::Constant(1);  // over the elevation in degrees
  float initialAngleOffset = 0;                                // above the camera's direction
  Vec3 torque;
  float duration = 0;  // of a coil that finds no partner
  int32_t ammo = 0;
  float coolTime = 0;  // until an empty magazine is full again
  float range = 0;     // at which bots throw
  LightningData energyField;
  LightningData lightningBeam;
};

// The throw and the magazine.
class WeaponTeslaCoilShared : public Weapon {
 public:
  // Where a coil's lightning starts.
  static Vec3 TipOf(const Bullet& coil);

  const TeslaCoilData& CoilData() const { return static_cast<const TeslaCoilData&>(Data()); }

  int32_t AmmoMax() const override { return CoilData().ammo; }
  float Range() const override { return CoilData().range; }
  float OverheatCoolingTimeMax() const override { return CoilData().coolTime; }
  bool UsesHeatGauge() const override { return true; }

  void Setup() override { ammo = AmmoMax(); }
  void Update(float deltaTime) override { CoolDown(deltaTime); }
  void StartAimState() override { throwTime.reset(); }
  void UpdateAimIntel(KeyInput& key, float /*deltaTime*/) override { key.boolAttack = false; }
  void UpdateAimAction(const KeyInput& key, float deltaTime) override;
  bool IsFireEnd() const override;

  // Of the owner's side. Each coil enters itself as it lands, and leaves as it ends.
  std::vector<Ref<Bullet>> landedCoils;

 protected:
  Vec3 LaunchPosition() const;
  Vec3 LaunchVelocity(float pitch, float yaw) const;
  // The pitch of the flattest throw that comes down at the target, or beyond it.
  float PitchTo(const Vec3& target) const;

  std::optional<float> throwTime;  // since the release
};

}  // namespace Qel
