// The missiles of Majestic Rose's helicopter.

#include "battle/kits/common/Flight.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/rose/SummonHeli.h"
#include "engine/fields/Fields.h"
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

// The record of InitVelocity has the velocity in place of the rotation.
enum class MissileState { Init, InitVelocity, Fly, Explode = -1 };

constexpr float MissileLife = 2;

class BulletHeliMissileServer final : public ServerBullet<MissileState> {
 public:
  void Setup() override { velocity = object->Forward() * HeliDataOf(*this).missileSpeed; }

 private:
  // The missile waits at the pod for two records: the first takes it to InitVelocity, the second
  // carries the velocity and sets it flying.
  void WriteRecord(Packet::BulletSync& record) override {
    if (GetState() == State::InitVelocity) {
      record.rotation = Packet::Pack(velocity);
      SetState(State::Fly);
    } else if (GetState() == State::Init) {
      SetState(State::InitVelocity);
    }
  }

  // The age is checked in any state, so a missile that never got to fly still explodes after
  // MissileLife. The position is set before Explode, which reads it as the centre of the blast.
  void Update(float deltaTime) override {
    std::optional<Vec3> contact;
    if (GetState() == State::Fly) {
      const Vec3 next = object->Position() + velocity * deltaTime;
      contact = SweepProjectile(*this, object->Position(), next, HeliDataOf(*this).missileRadius);
      object->SetPosition(contact.value_or(next));
    }
    if (!contact && time <= MissileLife) return;
    Explode();
    End();
  }

  void Explode() {
    const SummonHeliData::AttackSetting& explosion = HeliDataOf(*this).missileExplosion;
    const Vec3 position = object->Position();
    const Ref<AttackServer> volume =
        SpecialSkillSummonHeliServer::Of(*this).Strike(explosion, position, Owner()->GetOwnerRotation());
    // Strike gives back a volume without a shape, so the radius has to be set here, in the attack
    // and in the sphere alike.
    volume->attackParam.range = explosion.radius;
    volume->SetShapeSphere(position, explosion.radius);
  }

  Vec3 velocity;
};

class BulletHeliMissileClient final : public ReplicaBullet<MissileState> {
 public:
  void Fields(FieldVisitor& f) override {
    f("fxBullet", fxBullet);
    f("fxExplode", fxExplode);
  }

 private:
  // Any record tells its direction, so none is needed in particular.
  void ReadRecord(const Packet::BulletSync& record) override {
    const Vec3 rotation = Unpack(record.rotation);
    const bool hasVelocity = record.state == static_cast<int32_t>(State::InitVelocity);
    object->SetRotation(hasVelocity ? LookRotation(rotation) : FromEuler(rotation));
    // A negative state means that the server's missile has exploded. Its position replaces the one
    // reckoned here, so that the effect appears where the damage is done.
    if (record.state < 0) object->SetPosition(Unpack(record.position));
  }

  void Update(float deltaTime) override {
    if (GetState() == State::Init) return;
    // The client moves the missile by itself instead of gliding after synced positions: a speed of
    // 30 and a frame of 0.02 seconds give a step of 0.6.
    object->SetPosition(object->Position() + object->Forward() * (HeliDataOf(*this).missileSpeed * deltaTime));
    if (time > MissileLife) End();
  }

  // The launch sound is tied to leaving Init, whichever state comes next, so it is heard even if
  // the client goes straight to Fly.
  void OnStateChanged(State, State previous) override {
    if (IsEnding()) {
      fxBullet->SetActive(false);
      EffectManager::I()->CreateEffect({.path = fxExplode, .position = object->Position()});
      PlaySeAt("Sound/SE/Actors/ch_007_mr/se_ch007mr_skill_fire00_missile_explosion", object->Position());
    } else if (previous == State::Init) {
      PlaySeAt("Sound/SE/Actors/ch_007_mr/se_ch007mr_skill_fire00_missile_shot", object->Position());
    }
  }

  Ref<SceneObject> fxBullet;
  std::string fxExplode;
};

const BulletKind<BulletHeliMissileClient> missileKind(BulletType::HeliMissile, "Bullet/HeliMissileClient");

}  // namespace

// The rotation of the start pose alone decides the course, so the caller has to turn it towards
// the target.
void LaunchHeliMissile(PlayerShared& owner, const RigidPose& start) {
  SpawnBullet<BulletHeliMissileServer>(owner, PlainBulletServer, BulletType::HeliMissile, start);
}

}  // namespace Qel
