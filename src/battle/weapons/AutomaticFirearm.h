#pragma once

#include <limits>

#include "battle/attack/ShotRay.h"
#include "battle/weapons/Weapon.h"

// The plain gun: while the player aims at something, it fires a shot at each interval. The interval starts the fire
// clip, and the clip's event makes the shot.
namespace Qel {

// How far one shot reaches, and what it does there.
struct ShotData {
  void Fields(FieldVisitor& f);

  float range = 0;
  float autoAimCheckRange = 0;
  float radius = 0;
  bool penetratePlayer = false;
  bool penetrateStage = false;
  float hitInterval = 0;
  float duration = 0;  // of the shot's volume
  float attackInterval = 0;
  HitData hit;
};

struct AutomaticFirearmData : WeaponData, ShotData {
  // Expend: shots empty a magazine. HeatGauge: an empty gauge overheats the weapon.
  enum class AmmoType { Expend, HeatGauge };

  void Fields(FieldVisitor& f);

  AttackShape shape = AttackShape::Capsule_Z;
  float firstAttackDelay = 0;
  Curve curveDistanceToHitNum;  // a shotgun's pellets
  AmmoType ammoType = AmmoType::Expend;
  int32_t maxAmmo = 0;
  float autoSupplyAmmoAmount = 0;  // a second, while it doesn't fire
  float overheatCoolingTime = 0;
  std::vector<Game::MaterialFx> fxImpacts;  // the one for the material Default serves all that have none
};

// The trigger, the magazine and the heat. It also has the steps of a shot, for the kinds that fire in their own way.
class WeaponAutomaticFirearmShared : public Weapon {
 public:
  const AutomaticFirearmData& FirearmData() const { return static_cast<const AutomaticFirearmData&>(Data()); }

  int32_t AmmoMax() const override { return FirearmData().maxAmmo; }
  float Range() const override { return Buffed(FirearmData().range); }
  float AutoAimCheckRange() const override { return Buffed(FirearmData().autoAimCheckRange); }
  float OverheatCoolingTimeMax() const override { return FirearmData().overheatCoolingTime; }
  bool UsesHeatGauge() const override { return FirearmData().ammoType == AutomaticFirearmData::AmmoType::HeatGauge; }

  void Setup() override;
  void Update(float deltaTime) override;
  void StartAimState() override { attackIntervalTime = FirearmData().firstAttackDelay; }
  void UpdateAimIntel(KeyInput& key, float deltaTime) override;
  void UpdateAimAction(const KeyInput& key, float deltaTime) override;

  // For a client's weapon that strikes through a spawned object. Only the server counts its magazine, and each record
  // of that object has the count.
  void TakeServerAmmo(int32_t count);
  // The Update of such a weapon.
  void AwaitServerAmmo(float deltaTime);

 protected:
  // A shot starts this far behind the muzzle, so that it also hits what the muzzle sticks in.
  static constexpr float ShotSetBack = 0.75f;

  // At the clip's event. False if the magazine is empty. A remote player's ammunition comes from the server.
  bool SpendShot();
  // The server's half of a shot: a volume along the aim, cut short by the stage. It starts `setBack` behind the muzzle.
  Ref<AttackServer> FireVolume(const Vec3& muzzle, const Quat& rotation, float setBack = ShotSetBack);
  // Within this distance, auto-attack goes for a player.
  virtual float AutoAttackReach() const { return std::numeric_limits<float>::max(); }
  // The client's half: the tracer that the event names, and the impact. Returns where the shot ends.
  Vec3 ShowShot(const HeroAttackEvent& event, const Vec3& muzzle, const Quat& rotation);
  // The layers at which a client's tracer ends.
  LayerMask ClientShotStoppers() const;
  virtual void OnTracerMade(SceneObject&) {}
  void ShowImpact(const Vec3& point, const Vec3& normal, Game::StageMaterial material, std::string_view suffix) const;

  float attackIntervalTime = 0;

 private:
  float autoSupplyAmmo = 0;
  bool isShotPending = false;  // the fire clip has started, and its event has not come yet
};

class WeaponAutomaticFirearmServer : public WeaponAutomaticFirearmShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent& event) override;
};

class WeaponAutomaticFirearmClient : public WeaponAutomaticFirearmShared {
 public:
  void UpdateAimIntel(KeyInput& key, float deltaTime) override;
  void OnTimelineEventSkill(const HeroAttackEvent& event) override;

 private:
  Vec3 MuzzlePosition();

  const HeroAttackEvent* lastAttackEvent = nullptr;  // it lies in the actor's event asset
};

}  // namespace Qel
