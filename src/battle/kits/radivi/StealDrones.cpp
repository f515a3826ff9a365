// Radivi's special skill releases three drones. They stay around her, beat the gold out of the players who come near,
// and fetch it for her.

#include "audio/SoundManager.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/radivi/DroneFlight.h"
#include "battle/player/roles/PlayerOnClient.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/weapons/GangSkill.h"
#include "core/helpers/Vectors.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {

namespace {

constexpr std::array StealDroneTypes{BulletType::StealDrone01, BulletType::StealDrone02, BulletType::StealDrone03};

struct StealDronesData : SpecialSkillData {
  void Fields(FieldVisitor& f) {
    SpecialSkillData::Fields(f);
    f("startOffset", startOffset);
    f("duration", duration);
    f("allRadius", allRadius);
    f("partRadius", partRadius);
    f("droneSpeed", droneSpeed);
    f("attackOffset1", attackOffsets[0]);
    f("attackOffset2", attackOffsets[1]);
    f("attackOffset3", attackOffsets[2]);
    f("attackRadius", attackRadius);
    f("attackInterval", attackInterval);
    f("attackDuration", attackDuration);
    hit.Fields(f);
  }

  Vec3 startOffset;
  float duration = 0;
  float allRadius = 0;                                     // they attack whoever is this near to the owner
  float partRadius = 0;                                    // they wait this far from the owner
  float droneSpeed = 0;                                    // the share of its way that a drone covers in a second
  std::array<Vec3, StealDroneTypes.size()> attackOffsets;  // from the target, in the owner's axes
  float attackRadius = 0;
  float attackInterval = 0;
  float attackDuration = 0;  // of a blow's volume
  HitData hit;
};

enum class StealDroneState { Waiting, Moving, Attack, Exit = -1 };

const StealDronesData& StealDataOf(const Bullet& drone) {
  return RecordOf<StealDronesData>(*drone.Owner()->status.gangSkill);
}

// --- The server ---

class BulletStealDroneServer final : public ServerBullet<StealDroneState> {
 public:
  size_t index = 0;

 private:
  void Update(float deltaTime) override;

  Vec3 WaitPosition() const {
    const Quat corner = Owner()->GetOwnerRotation() * FromEuler({0, 120 * float(index) - 60, 0});
    return Owner()->GetOwnerPosition() + Axis::Up + corner * Vec3(0, 0, StealDataOf(*this).partRadius);
  }

  // Of the players within the owner's reach, the one who is nearest to this drone's corner.
  Ref<PlayerServer> ChooseTarget() const {
    const Vec3 corner = WaitPosition(), center = Owner()->GetOwnerPosition();
    const float reach = StealDataOf(*this).allRadius;
    Ref<PlayerServer> best;
    for (const Ref<PlayerServer>& player : battleServer->players) {
      if (!player || player->GetObjectId() == ownerId || !player->IsValidAimTarget()) continue;
      const Vec3 position = player->GetOwnerPosition();
      if (!IsDistanceLess(position, center, reach)) continue;
      if (!best || SqrDistance(position, corner) < SqrDistance(best->GetOwnerPosition(), corner)) best = player;
    }
    return best;
  }

  float attackInterval = 0;  // the time until it may strike again
};

class SpecialSkillStealDronesServer final : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    const Quat heading = owner->GetOwnerRotation();
    const Vec3 start = owner->GetOwnerPosition() + heading * RecordOf<StealDronesData>(*this).startOffset;
    for (size_t i = 0; i < drones.size(); ++i) {
      SpawnBullet<BulletStealDroneServer>(*owner, PlainBulletServer, StealDroneTypes[i], {start, heading},
                                          [this, i](BulletStealDroneServer& spawned) {
                                            if (drones[i]) drones[i]->End();
                                            drones[i] = &spawned;
                                            spawned.index = i;
                                          });
    }
  }

  // The damage rules count its blows as a gang action's.
  void CreateAttack(const Vec3& position) {
    const StealDronesData& data = RecordOf<StealDronesData>(*this);
    AttackParam attack = Equipment::MakeAttack(data.hit);
    attack.Add(AttackAttr::GangAction);
    attack.range = data.attackRadius;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Ref<AttackServer> volume = TakeVolume(position, owner->GetOwnerRotation(), std::move(attack));
    volume->SetShapeSphere(position, data.attackRadius);
    volume->isHitOnlyNearestOne = true;
    volume->SetDuration(data.attackDuration);
    owner->status.ResetAllAutoStartTimeRate();
    owner->onAttack();
  }

 private:
  std::array<Ref<BulletStealDroneServer>, StealDroneTypes.size()> drones;
};

void BulletStealDroneServer::Update(float deltaTime) {
  constexpr float CornerDistance = 0.1f;
  const StealDronesData& data = StealDataOf(*this);
  if (time >= data.duration || !Owner()->IsValidAimTarget()) return End();
  attackInterval -= deltaTime;

  const Ref<PlayerServer> target = ChooseTarget();
  const Vec3 point = target ? target->GetAimTargetPosition() + Owner()->GetOwnerRotation() * data.attackOffsets[index]
                            : WaitPosition();
  const float distance = glm::distance(object->Position(), point);
  FlyDrone(*this, point, data.droneSpeed, deltaTime);
  if (!target) return SetState(distance < CornerDistance ? State::Waiting : State::Moving);

  SetState(distance < DroneEngageShare * data.attackRadius ? State::Attack : State::Moving);
  if (GetState() != State::Attack || attackInterval > 0) return;
  attackInterval = data.attackInterval;
  static_cast<SpecialSkillStealDronesServer&>(*Owner()->status.gangSkill).CreateAttack(object->Position());
}

// --- The clients ---

class SpecialSkillStealDronesClient final : public GangSkill {
 public:
  void ViewArea(FxFieldArea& area) const override {
    ShowCircleAround(area, RecordOf<StealDronesData>(*this).allRadius);
  }

  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    timeLeft = RecordOf<StealDronesData>(*this).duration;
  }

  void Update(float deltaTime) override {
    if (timeLeft <= 0) return;
    timeLeft -= deltaTime;
    if (timeLeft > 0 || owner->ActorRole() != ActorType::Local || owner->IsKnockOut()) return;
    owner.As<PlayerOnClient>()->Say(SoundDefine::VoiceGroupId::Skill_End);
  }

 private:
  float timeLeft = 0;
};

class BulletStealDroneClient final : public ReplicaBullet<StealDroneState> {
 public:
  static Ref<Bullet> Attach(SceneObject& object) { return object.GetOrAdd<BulletStealDroneClient>(); }

  void Fields(FieldVisitor& f) override { f("droneAnimator", droneAnimator); }
  void Setup() override { PlayLoop("Sound/SE/Actors/ch_006_fh/se_ch006fh_skill_loop00"); }

 private:
  void ReadRecord(const Packet::BulletSync& record) override { syncPosition = Unpack(record.position); }

  void OnStateChanged(State state, State) override {
    if (state == State::Moving) droneAnimator->SetTrigger(NameHash("trg_move"));
  }

  void Update(float deltaTime) override {
    FollowDroneRecord(*this, syncPosition, deltaTime);
    attackInterval -= deltaTime;
    if (GetState() != State::Attack || attackInterval > 0) return;
    attackInterval = StealDataOf(*this).attackInterval;
    droneAnimator->SetTrigger(NameHash("trg_attack"));
    PlaySeAt("Sound/SE/Actors/ch_006_fh/se_ch006fh_skill_hit00", object->Position());
  }

  Ref<Animator> droneAnimator;
  Vec3 syncPosition;
  float attackInterval = 0;
};

const RegisteredSettings<StealDronesData> stealDronesDataClass;
const GangSkillKind<SpecialSkillStealDronesServer, SpecialSkillStealDronesClient> stealDronesKind(
    GangSkillType::StealDrones, "stealDrones");
const Registered<BulletStealDroneClient> stealDroneClass;
const BulletKindEntry stealDroneKinds[] = {
    {StealDroneTypes[0], "Bullet/BulletStealDroneClient01", BulletStealDroneClient::Attach},
    {StealDroneTypes[1], "Bullet/BulletStealDroneClient02", BulletStealDroneClient::Attach},
    {StealDroneTypes[2], "Bullet/BulletStealDroneClient03", BulletStealDroneClient::Attach}};

}  // namespace

}  // namespace Qel
