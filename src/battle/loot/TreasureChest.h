/*
 * Declares the chest as a shared base that holds the state, the life and the settings, with one
 * subclass for the server and one for clients. The server's chest queues attacks, steps through
 * the states and fills a sync record. The client's chest copies that record into the shared fields
 * and turns the changes into effects and sounds. SetType has to run before anything that reads the
 * settings: the server calls it in Setup, the client on its first record.
 */
#pragma once

#include "battle/attack/AimTarget.h"
#include "battle/attack/DamageQueue.h"
#include "battle/attack/IAttackTarget.h"
#include "battle/loot/TreasureChestSettings.h"
#include "battle/protocol/records/TreasureChestSync.h"
#include "core/StepOrder.h"
#include "engine/object/Event.h"

// A cash machine, a van or a safe. Attacks break it, and it scatters its gold.
namespace Qel {

class BattleClient;
class BattleServer;
class NavigationObstacle;
class PlayerServer;
class Renderer;
class SeEmitter;
class TreasureChestSpawnArea;

class TreasureChestShared : public AimTarget {
 public:
  using State = TreasureChestState;
  static constexpr int StepOrder = StepPlace::Volumes;

  State GetState() const { return state; }
  TreasureChestType TypeId() const { return data ? data->typeId : TreasureChestType::Invalid; }
  // Depends on the order of the states: whatever comes from Unlock on counts as unlocked.
  bool IsUnlocked() const { return state >= State::Unlock; }
  bool IsGreatTreasureChest() const { return isShowSign; }
  // From 0 for an intact chest to 1.
  float BrokenRate() const { return maxHp > 0 ? Clamp01(1 - float(hp) / float(maxHp)) : 0; }

  bool IsValidAimTarget() const override { return state == State::Locked; }
  Vec3 GetOwnerPosition() const override;
  // Reads the settings without a check, so it may be called only after SetType.
  Vec3 GetAimTargetOffset() const override { return data->aimTargetOffset; }
  Vec3 CenterPosition() const override;

  bool isShowIcon = false;  // the HUD and the map point it out
  bool isShowSign = false;
  int32_t goldValue = 0;
  int32_t goldDropNum = 0;
  int32_t maxHp = 0;
  int32_t hp = 0;

 protected:
  // Takes the kind's settings, and makes its model and its hit collider.
  void SetType(TreasureChestType type);
  void RemoveColliders();

  // Points into the asset that the settings member refers to, and is null until SetType has run.
  // TypeId and the client use that null to tell whether the chest is set up.
  const TreasureChestSettings::Data* data = nullptr;
  Ref<SceneObject> model;
  Ref<Collider> hitCollider;
  State state = State::Invalid;

 private:
  AssetRef<TreasureChestSettings> settings;
};

class TreasureChestServer final : public TreasureChestShared, public IAttackTarget {
 public:
  void Setup(BattleServer& server, TreasureChestSpawnArea& area);
  void FrameStep() override;
  bool IsServerObject() const override { return true; }

  bool IsAttackHitEnable() const override { return state == State::Locked; }
  void OnAttackedHit(const AttackServer& attack, std::span<const Ref<Collider>> colliders) override;
  // Queues the attack as it is, without working out a hit position. OnAttackedHit ends here too.
  void ApplyAttacked(const AttackParam& attack) override { attackParamBuffer.Add(attack); }
  // Absent once the wreck has settled.
  Packet::Shared<Packet::TreasureChestSync> CreateSyncPacket();

 private:
  void OnDamage(AttackParam& attack);
  void CountAsBrokenBy(PlayerServer& attacker) const;
  void EmitGold();
  Vec3 PointOnSurface(const Vec3& direction) const;

  Ref<BattleServer> battleServer;
  Ref<NavigationObstacle> navMeshObstacle;
  DamageQueue attackParamBuffer;
  // Only passed on from the spawn area to the sync record; the server's own states don't wait for
  // it.
  float unlockTime = 0;
  float goldDropForceMin = 0;
  float goldDropForceMax = 0;
  float goldDropNgHalfDegree = 0;  // no gold leaves within this angle of its front or back
  // Seconds spent in EmitGold, which decide when the chest goes to Exit.
  float timer = 0;
  Packet::Shared<Packet::TreasureChestSync> sync;
};

class TreasureChestClient final : public TreasureChestShared, public IDamageReceiver {
 public:
  void OnEvent(const Packet::TreasureChestSync& sync);
  void OnDamagePacket(const Packet::Damage& damage) override;

  bool IsValidAutoAimTarget() const override { return IsValidAimTarget() && data->isValidAutoAimTarget; }
  // Returns whether the outline has changed, not whether it is on.
  bool UpdateOutline(const OutlineDisplayInfo& info) override;
  Vec3 GetBadgeOffset() const { return data->badgePosition; }

  Ref<BattleClient> battleClient;
  Event<const AttackParam&> onDamage;

 private:
  void Setup(TreasureChestType type);
  void ShowHit(const AttackParam& attack);
  void ShowDamage(float hpRate);
  void ShowBreak();
  bool SetOutline(bool on);

  std::vector<Ref<Renderer>> renderers;
  bool isOutlined = false;
  // Starts above any real rate, so the first record always differs from it. A client that joins
  // late thus passes every threshold already reached and starts those effects at once.
  float prevHpRate = std::numeric_limits<float>::max();
  std::vector<Game::Effects> damageEffects;  // by entry of the settings
  Ref<SeEmitter> seEmitter;
  // The slot of the last hit's sound, or -1 before the first hit.
  int32_t hitSeSlotIndex = -1;
};

}  // namespace Qel
