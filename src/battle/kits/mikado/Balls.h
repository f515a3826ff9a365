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
  struct AttackInfo {
    void Fields(FieldVisitor& f);

    float range = 0;
    float autoAimCheckRange = 0;
    float radius = 0;
    bool penetratePlayer = false;
    bool penetrateStage = false;
    float hitInterval = 0;
    float duration = 0;        // of the volume, and until the ball is placed
    float attackInterval = 0;  // from the release to the end of the aim
    HitData hit;
  };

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
  AttackInfo chargeAttack;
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

// A placed ball on the server.
class BulletExplosionBallServer final : public ServerBullet<BallState> {
 public:
  struct Placement {
    Vec3 position;
    float scale = 1;
    bool isSpecial = false;
    int32_t mostBalls = 0;  // of its sort; older ones time out
    bool isHit = false;     // it explodes at once
  };
  static void Place(PlayerShared& owner, const Placement& placement);

  // Both do nothing unless it waits.
  void SetExplode(float extraDamageRate, float scaleRate, float waitTime);
  void ExplodeByContact();

  float scale = 1;
  bool isSpecial = false;

 private:
  void Update(float deltaTime) override;
  void OnStateChanged(State state, State previous) override;
  void WriteRecord(Packet::BulletSync& record) override;
  bool IsTouched() const;

  float damageRate = 0;
  float explodeWaitTime = 0;
};

// A placed ball on a client.
class BulletExplosionBallClient final : public ReplicaBullet<BallState> {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup() override;
  // Shows how far it will blast, for each unit of its scale. 0 hides that.
  void PreviewExplosion(float radius) const;

 private:
  void ReadRecord(const Packet::BulletSync& record) override;
  void OnStateChanged(State state, State previous) override;

  Ref<SceneObject> previewSphere;  // one metre across
  std::string fxExplode;           // with a radius of one metre
  std::string fxStart;             // a special ball appears with it

  Ref<SceneObject> fxBullet;
  float scale = 1;
};

// Calls `visit(Ball&)` for the waiting balls of one player among these spawned objects, the oldest first.
template <class Ball, class Visit>
void ForEachWaitingBall(const std::vector<Ref<Bullet>>& bullets, int32_t ownerId, Visit visit) {
  for (const Ref<Bullet>& bullet : bullets) {
    if (!bullet || bullet->type != BulletType::ExplosionBall || bullet->ownerId != ownerId) continue;
    if (Ball& ball = static_cast<Ball&>(*bullet); IsWaiting(ball.GetState())) visit(ball);
  }
}

}  // namespace Qel
