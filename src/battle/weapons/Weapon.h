#pragma once

#include "battle/player/KeyInput.h"
#include "battle/settings/KitTypes.h"
#include "battle/weapons/Equipment.h"
#include "battle/weapons/WeaponData.h"
#include "core/Ranged.h"

namespace Qel {

class AimTarget;
struct HeroAttackEvent;
struct SyncTarget;

// A main weapon, a melee attack or a gang action. Each kind has a class for the server, which makes the hits, and one
// for the clients, which shows them; it joins by a WeaponKind in its own file.
class Weapon : public Equipment {
 public:
  using Type = WeaponType;

  // The class for the owner's role, set up. Empty for a type without a kind.
  static Own<Weapon> Create(PlayerShared& owner, Type type);

  Type GetType() const { return type; }
  const WeaponData& Data() const { return *weaponData; }
  // Returns null if the record isn't a T.
  template <class T>
  const T* DataAs() const {
    return dynamic_cast<const T*>(weaponData);
  }

  virtual int32_t AmmoMax() const { return 0; }
  virtual float Range() const { return 0; }
  virtual float AutoAimCheckRange() const { return Range(); }
  virtual float OverheatCoolingTimeMax() const { return 0; }
  virtual bool CanUseGangAction() const { return true; }
  // Whether its ammunition is a heat gauge, which the end of the aim doesn't refill.
  virtual bool UsesHeatGauge() const { return false; }

  // The events of the owner's clips.
  virtual void OnTimelineEventSkill(const HeroAttackEvent&) {}
  virtual void OnTimelineEventCancelable(int32_t /*motionValue*/) {}

  // Called when one of its attacks has landed. By default it starts the owner's hit stop.
  virtual void OnAttackHit(const AttackParam& attack, AimTarget& target);
  virtual void OnReloadStart();
  virtual void OnReloadEnd();

  // While a main weapon aims, or a gang action charges. The key is the owner's current one.
  virtual void StartAimState() {}
  virtual void UpdateAimIntel(KeyInput&, float /*deltaTime*/) {}
  virtual void UpdateAimAction(const KeyInput&, float /*deltaTime*/) {}
  virtual void EndAimState() {}
  virtual bool IsContinuedAim(const KeyInput& key) const { return key.boolAiming; }
  // Whether a release outside the pad cancels the shot.
  virtual bool IsFireCancelOutsideVirtualPad() const { return false; }

  // While a gang action is carried out.
  virtual void StartFireState() {}
  virtual void UpdateFireIntel(KeyInput&, float /*deltaTime*/) {}
  virtual void UpdateFireAction(const KeyInput&, float /*deltaTime*/) {}
  virtual void EndFireState() {}
  virtual bool IsFireEnd() const { return true; }
  // Whether each further press of the button adds a blow to a gang action under way.
  virtual bool IsChain() const { return false; }

  // These let it replace the state's camera, animation, movement, turning and synchronisation.
  virtual bool IsFollowPlayer() const { return false; }
  virtual bool IsOverrideAnimation() const { return false; }
  virtual bool IsOverrideMove() const { return false; }
  virtual void UpdateOverrideMove(const KeyInput& key, float deltaTime);
  virtual bool IsOverrideRotation() const { return false; }
  virtual void UpdateOverrideRotation(const KeyInput&, float /*deltaTime*/) {}
  virtual bool IsOverrideSync() const { return false; }
  virtual void OnChangeSyncTransform();
  virtual void OverrideSyncPositionAndRotation(const SyncTarget&) {}

  // A `Replayed` gang action sends its execution count, so that each client starts it once.
  void ToSyncData(Packet::List<int32_t>& numbers) override;
  void OnSyncData(std::span<const int32_t> numbers) override;

  int32_t ammo = 0;
  bool isOverheat = false;
  float overheatCoolingTime = 0;  // what is left
  bool trgFire = false;           // the fire clip is to start in this step
  RangedFloat coolTime;
  RangedInt chargeLevel;  // a gang action can be released from level 1 on
  RangedFloat chargeTime;

 protected:
  // Returns `range` with the owner's range buff applied.
  float Buffed(float range) const;
  // Like Equipment::MakeAttack, but adds the victim's hit stop and the owner's riders.
  AttackParam MakeAttack(const HitData& hit) const;
  // A volume that makes this cut. It has no shape yet.
  Ref<AttackServer> TakeCut(const CutData& cut, const Vec3& position, const Quat& rotation);
  // The trigger of a main weapon. It makes what lies under the reticle the owner's target, and returns whether the key
  // asks for an attack. Auto-attack goes for a player only within `playerReach`.
  bool WantsAttack(const KeyInput& key, float playerReach);
  // Whether the owner's clip holds the weapon ready.
  bool IsRaised() const;
  // Whether the owner's target is valid, in sight and within range. The server asks, since a client can name any.
  bool IsTargetWithinLimits() const;

  // Takes one shot from the magazine, whose last shot overheats a heat gauge. Returns false if it is empty.
  bool SpendAmmo();
  void Overheat();
  // Call it in each frame. Returns true in the frame in which the weapon has cooled down, and is full again.
  bool CoolDown(float deltaTime);

  // For IsFireEnd: the gang action has lasted this long, and its clip is over.
  bool IsClipOver(float shortestTime) const;
  // Kicks the camera as the record says, if this device steers the owner.
  void KickCamera() const;

  // The rotation that stands an object on the ground below that point.
  Quat GetGroundRotation(const Vec3& position) const;
  // Pitch and yaw of a shot from that point to the reticle; straight ahead for a player without one.
  Vec2 GetAttackRotation(const Vec3& emitPosition) const;
  // Where the server shoots: at a bot's target, or where the client has aimed.
  Quat ServerShotRotation(const Vec3& muzzle);
  // Aims the owner's keys from the muzzle at the reticle, if the owner has one.
  void AimAtReticle(const Vec3& muzzle);
  // Writes the direction of the next shot into the owner's keys, which take it to the server.
  void SetAttackRotation(const Vec2& pitchAndYaw);

  bool isGangAction = false;  // its kind is `Replayed`. Rozaz has one among his main weapons, too

 private:
  friend class WeaponKindEntry;

  Type type = Type::None;
  const WeaponData* weaponData = nullptr;
  Game::Effects reloadEffects;
};

// One row of the table from which Weapon::Create chooses.
class WeaponKindEntry {
 public:
  using Make = Own<Weapon> (*)();
  // A gang action of the kind `Replayed` is started on each client as often as on the server.
  enum class Start { ByKey, Replayed };

  WeaponKindEntry(WeaponType type, std::string_view recordName, Start start, Make makeServer, Make makeClient);

 private:
  friend class Weapon;
  Own<Weapon> Create(PlayerShared& owner) const;

  WeaponType type;
  std::string_view recordName;
  Start start;
  Make makeServer;
  Make makeClient;
};

// Joins a kind to the game, with one line in its own file:
//   const WeaponKind<WeaponKatanaServer, WeaponKatanaClient> katana(WeaponType::Katana, "katana");
template <class Server, class Client>
struct WeaponKind : WeaponKindEntry {
  WeaponKind(WeaponType type, std::string_view recordName, Start start = Start::ByKey)
      : WeaponKindEntry(
            type, recordName, start, []() -> Own<Weapon> { return MakeOwn<Server>(); },
            []() -> Own<Weapon> { return MakeOwn<Client>(); }) {}
};

}  // namespace Qel
