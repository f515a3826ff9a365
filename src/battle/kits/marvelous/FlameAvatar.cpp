// Marvelous Hot's special skill: a giant burning double flies straight ahead, and sets all that it passes on fire.

#include "battle/attack/AttackServer.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/marvelous/BurnData.h"
#include "battle/weapons/GangSkill.h"
#include "engine/assets/Settings.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

// Sends a burning figure forward from the owner at a fixed speed, until it has covered its range.
// The timeline event spawns the server's figure and gives it a damaging sphere, which it carries
// along and ends with itself. Server and replica share the code for the flight and run it on their
// own clocks, so the path needs no steady stream of records.
struct FlameAvatarData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("radius", radius);
    f("displayRadius", displayRadius);
    f("offset", offset);
    f("speed", speed);
    f("range", range);
    hit.BasicAttackFields(f);
    f("hitInterval", hitInterval);
    burn.Fields(f);
  }

  // A range of 20 at a speed of 10 takes 2 seconds. A speed of 0 gives 1 second instead of a
  // division by zero.
  float Duration() const { return speed != 0 ? range / speed : 1; }

  float radius = 0;  // of the sphere that hits, which stands on the double's origin
  float displayRadius = 0;
  Vec3 offset;
  float speed = 0;
  float range = 0;
  HitData hit;
  float hitInterval = 0;
  BurnData burn;
};

enum class AvatarState { Init, Active, Exit = -1 };

const FlameAvatarData& AvatarOf(const PlayerShared& owner) {
  return RecordOf<FlameAvatarData>(*owner.status.gangSkill);
}

// The server's double and each replica fly by themselves.
template <class Side>
class BulletFlameAvatarShared : public Side {
 protected:
  void Update(float deltaTime) override {
    const FlameAvatarData& data = AvatarOf(*this->Owner());
    SceneObject& avatar = *this->object;
    avatar.SetPosition(avatar.Position() + avatar.Forward() * (data.speed * deltaTime));
    if (this->time > data.Duration()) this->End();
  }
};

class BulletFlameAvatarServer final : public BulletFlameAvatarShared<ServerBullet<AvatarState>> {
 public:
  void Setup() override { SetState(State::Active); }

  HeldVolume attackServer;

 private:
  void Update(float deltaTime) override {
    // The flight step comes first, so that the sphere is set around the new position and not the
    // last one.
    BulletFlameAvatarShared::Update(deltaTime);
    if (!attackServer) return;
    // The centre is raised by the radius, so the sphere rests on the origin: with a radius of 3 it
    // is 3 m up and reaches from 0 to 6.
    const Vec3 center = object->Position() + Axis::Up * AvatarOf(*Owner()).radius;
    attackServer->object->SetPosition(center);
    attackServer->attackParam.from = center;
    // The end lies one unit ahead of the start, which gives the attack the direction of flight.
    attackServer->attackParam.to = center + object->Forward();
  }

  void OnStateChanged(State, State) override {
    if (IsEnding()) attackServer.End();
  }
};

class SpecialSkillFlameAvatarServer final : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    const Quat rotation = owner->GetOwnerRotation();
    // The offset is turned with the owner, so it means the same place relative to him whichever
    // way he faces.
    const RigidPose start{owner->GetOwnerPosition() + rotation * AvatarOf(*owner).offset, rotation};
    SpawnBullet<BulletFlameAvatarServer>(
        *owner, PlainBulletServer, BulletType::FlameAvatar, start,
        [this, start](BulletFlameAvatarServer& avatar) { avatar.attackServer = CreateAttack(start); });
  }

 private:
  Ref<AttackServer> CreateAttack(const RigidPose& start) {
    const FlameAvatarData& data = AvatarOf(*owner);
    AttackParam attack = MakeAttack(data.hit);
    attack.range = 1;
    attack.hitSpot = HitSpot::DoNotCheck;
    // The burn is attached to this attack alone; the owner carries no rider, so his other attacks
    // don't burn because of this skill.
    attack.statusEffects.push_back(data.burn.MakeBurn(*owner));
    const Ref<AttackServer> volume = TakeVolume(start.position, start.rotation, std::move(attack));
    volume->SetShapeSphere(start.position, data.radius);
    volume->hitInterval = data.hitInterval;
    // The sphere gets the same time as the flight, computed from the same record.
    volume->SetDuration(data.Duration());
    return volume;
  }
};

class SpecialSkillFlameAvatarClient final : public GangSkill {
 public:
  void ViewArea(FxFieldArea& area) const override {
    const FlameAvatarData& data = AvatarOf(*owner);
    // The height of the offset is dropped, so that the area stays on the ground.
    area.SetLocalPosition(FxFieldArea::HomePosition + ProjectOnPlane(data.offset, Axis::Up));
    // The width shown comes from displayRadius, so changing the radius that hits doesn't change
    // the preview.
    area.SetSquare(data.range, 2 * data.displayRadius);
  }
};

class BulletFlameAvatarClient final : public BulletFlameAvatarShared<ReplicaBullet<AvatarState>> {
 public:
  void Setup() override {
    // The scale is the diameter of the sphere that hits: a radius of 3 gives 6.
    object->SetLocalScale(Vec3(2 * AvatarOf(*Owner()).radius));
    PlayLoop("Sound/SE/Actors/ch_009_nt/se_ch009nt_skill_fire00_loop");
  }

 private:
  void ReadRecord(const Packet::BulletSync& record) override {
    // Records count only until the state leaves Init. After that the replica flies by itself, and
    // a late record would set it back.
    if (GetState() == State::Init) ReplicaBullet::ReadRecord(record);
  }

  void PlayEnding() override {
    ReplicaBullet::PlayEnding();
    PlaySeAt("Sound/SE/Actors/ch_009_nt/se_ch009nt_skill_end00", object->Position());
  }
};

const RegisteredSettings<FlameAvatarData> avatarDataClass;
const GangSkillKind<SpecialSkillFlameAvatarServer, SpecialSkillFlameAvatarClient> avatarSkillKind(
    GangSkillType::FlameAvatar, "flameAvatar");
const BulletKind<BulletFlameAvatarClient> avatarKind(BulletType::FlameAvatar, "Bullet/BulletFlameAvatarClient");

}  // namespace

}  // namespace Qel
