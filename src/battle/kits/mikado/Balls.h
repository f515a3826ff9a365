#pragma once

#include <vector>

#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/weapons/AutomaticFirearm.h"

// Mikado's kit is about balls that wait in the air. His main weapon and his special skill place them, and they explode
// when somebody touches them, or when his gang action sets them off.
namespace Qel {

// The main weapon's record. The fields of its base are for a shot whose event comes after the aim has ended.
struct ChargeBallData : AutomaticFirearmData {
  static const ChargeBallData& Of(const PlayerShared& player);
  void Fields(FieldVisitor& f);
  float BallScale(float chargeRate) const { return Lerp(minChargeEffectScale, maxChargeEffectScale, chargeRate); }

  float trailDefaultWidth = 1;
  float trailDefaultTime = 0;
  float trailMaxWidth = 1;
  float trailMaxTime = 0;
  float maxChargeTime = 0;  // 0: always fully charged
  float minChargeEffectScale = 1;
  float maxChargeEffectScale = 1;
  Curve damageByChargeRate = Curve::Constant(1);
  int32_t numMaxChargedBall = 0;
  float chargedBallDuration = 0;
  float chargedBallRadius = 0;  // for keeping balls off walls
  ShotData chargeAttack;  // `duration` is the ball's flight; `attackInterval` lasts from the release to the aim's end
};

// A record's rotation holds the scale and whether the ball is special; from ExplodeWaiting on, the delay and the scale.
enum class BallState {
  Init,
  InitFromNormal,
  InitFromSpecial,
  Wait,
  ExplodeWaiting,
  ExplodeByContact,
  Timeout = -1,
  Explode = -2,
};

// Whether a ball in this state can be set off.
inline bool IsWaiting(BallState state) { return state >= BallState::InitFromNormal && state <= BallState::Wait; }

// Which of the owner's two rings a ball belongs to.
enum class BallSource { Weapon, SpecialSkill };

// A placed ball of either side, as its ChargedBallRing sees it.
class BulletExplosionBallShared {
 public:
  // Does nothing unless it waits. Only the server's ball overrides it: a replica follows the records.
  virtual void SetTimeout() {}

  float scale = 1;
  BallSource source = BallSource::Weapon;

 protected:
  ~BulletExplosionBallShared() = default;
  // A ball is in its ring exactly while it waits.
  void UpdateRing(const Bullet& self, BallState state, BallState previous);
};

// The slots for the waiting balls of the main weapon, or of the special skill. Each of the two derives from this.
class ChargedBallRing {
 public:
  // Null if the player's weapon or skill is of another kind.
  static ChargedBallRing* Of(const PlayerShared& player, BallSource source);

  // Takes the next slot, and times out the ball that was there.
  void RegisterChargedBallInfo(BulletExplosionBallShared& ball);
  void UnregisterChargedBallInfo(const BulletExplosionBallShared& ball);
  bool HasChargeBall() const;
  // The ball that was registered last, if it still waits.
  Ref<BulletExplosionBallShared> LastChargeBall() const;

  // Calls `visit(Ball&)` in the order of the slots. The ball may leave the ring meanwhile.
  template <class Ball>
  void ForEachBall(auto visit) const {
    for (const Ref<BulletExplosionBallShared> ball : chargedBallInfos) {
      if (ball) visit(static_cast<Ball&>(*ball));
    }
  }

 protected:
  ~ChargedBallRing() = default;
  void MakeRing(int32_t slotCount) { chargedBallInfos.resize(size_t(std::max(0, slotCount))); }

 private:
  std::vector<Ref<BulletExplosionBallShared>> chargedBallInfos;
  size_t curChargedBallIndex = 0;  // the slot that the next ball takes
};

// A placed ball on the server. Anybody but its owner sets it off by touching it, team mates too.
class BulletExplosionBallServer final : public ServerBullet<BallState>, public BulletExplosionBallShared {
 public:
  struct Placement {
    Vec3 position;
    float scale = 1;
    BallSource source = BallSource::Weapon;
    bool isHit = false;  // it explodes at once
  };
  static void CreateChargedBall(PlayerShared& owner, const Placement& placement);

  // These do nothing unless it waits.
  void SetTimeout() override;
  void SetExplode(float extraDamageRate, float scaleRate, float waitTime);
  void ExplodeByContact();

 private:
  void Update(float deltaTime) override;
  void OnStateChanged(State state, State previous) override;
  void WriteRecord(Packet::BulletSync& record) override;
  bool IsTouched() const;

  float damageRate = 0;
  float explodeWaitTime = 0;
};

// A placed ball on a client.
class BulletExplosionBallClient final : public ReplicaBullet<BallState>, public BulletExplosionBallShared {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup() override;
  // Shows how far it will blast, for each unit of its scale. 0 hides that.
  void PreviewExplosion(float radius) const;

 private:
  void ReadRecord(const Packet::BulletSync& record) override;
  void Update(float deltaTime) override;
  void OnStateChanged(State state, State previous) override;

  Ref<SceneObject> previewSphere;  // one metre across
  std::string fxExplode;           // with a radius of one metre
  std::string fxStart;             // a special ball appears with it
  float fxStartDuration = 0;       // the ball itself shows only after this time

  Ref<SceneObject> fxBullet;
  float explodeWaitTime = 0;
};

}  // namespace Qel
