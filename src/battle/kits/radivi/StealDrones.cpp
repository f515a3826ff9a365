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
#include "render/effects/EffectManager.h"

namespace Qel {

namespace {

// The index into this array also picks a drone's attack offset and its corner around the owner, so
// the order ties the three together.
constexpr std::array StealDroneTypes{BulletType::StealDrone01, BulletType::StealDrone02, BulletType::StealDrone03};

struct StealDronesData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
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
    hit.BasicAttackFields(f);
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

class SpecialSkillStealDronesServer;

// It flies where the skill sends it, and strikes while it is there.
class BulletStealDroneServer final : public ServerBullet<StealDroneState> {
 public:
  // Called from the skill's update while there are targets. The state depends on the distance to
  // the point, not to the player: with an attackRadius of 2 the drone strikes within 1.6 units of
  // the point.
  void Send(const Vec3& point) {
    targetPosition = point;
    const float reach = DroneEngageShare * StealDataOf(*this).attackRadius;
    SetState(IsDistanceLess(object->Position(), point, reach) ? State::Attack : State::Moving);
  }

  // A waiting drone still flies to its target position in Update, so it keeps up when the owner
  // walks.
  void Return(const Vec3& home) {
    constexpr float HomeDistance = 0.1f;
    targetPosition = home;
    SetState(IsDistanceLess(object->Position(), home, HomeDistance) ? State::Waiting : State::Moving);
  }

  Ref<SpecialSkillStealDronesServer> skill;

 private:
  void Update(float deltaTime) override;

  Vec3 targetPosition;
  float attackInterval = 0;  // the time until it may strike again
};

// Keeps the list of the players within the owner's reach, team mates included. Clients don't hear of it.
class BulletStealDroneControlServer final : public Bullet {
 public:
  static constexpr size_t TargetNumMax = 64;

  // FrameStep stops at the same number, so the list does not outgrow the memory reserved here.
  void Setup() override { targets.reserve(TargetNumMax); }

  void FrameStep() override {
    // Cleared before the exits below, so a destroyed control reports no targets.
    targets.clear();
    // Must precede the use of Owner, and the |= keeps the mark that the skill may have set.
    isDestroyed |= IsAbandoned();
    if (isDestroyed) return;
    object->SetPosition(Owner()->GetOwnerPosition());
    const float reach = StealDataOf(*this).allRadius;
    for (const Ref<PlayerServer>& player : battleServer->players) {
      if (targets.size() == TargetNumMax) return;
      if (player->GetObjectId() == ownerId || !player->IsValidAimTarget()) continue;
      if (IsDistanceLess(player->GetOwnerPosition(), object->Position(), reach)) targets.push_back(player);
    }
  }

  // The only target, or else the one who is nearest to that point and within the reach of it. May be empty.
  Ref<PlayerServer> GetTarget(const Vec3& point) const {
    // A single target draws all the drones, however far it is from a drone's corner.
    if (targets.size() == 1) return targets.front();
    Ref<PlayerServer> best;
    // The limit shrinks to the best distance so far. With a reach of 10 and targets at 7, 9 and 4,
    // it falls to 7, passes over 9 and ends at 4.
    float limit = StealDataOf(*this).allRadius;
    for (const Ref<PlayerServer>& target : targets) {
      if (!IsDistanceLess(target->GetAimTargetPosition(), point, limit)) continue;
      best = target;
      limit = glm::distance(target->GetAimTargetPosition(), point);
    }
    return best;
  }
  size_t GetTargetCount() const { return targets.size(); }

 private:
  std::vector<Ref<PlayerServer>> targets;
};

// The time left decides everything here: the event fills it, the Update of either side runs it
// down, and the skill is active while it is above 0.
class SpecialSkillStealDronesShared : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override { timeLeft = DroneData().duration; }

 protected:
  const StealDronesData& DroneData() const { return RecordOf<StealDronesData>(*this); }
  bool IsActive() const { return timeLeft > 0; }

  float timeLeft = 0;
};

class SpecialSkillStealDronesServer final : public SpecialSkillStealDronesShared {
 public:
  // Each new object replaces the one that an earlier use has left.
  void OnTimelineEventSpecialSkill(int32_t index, float powerRate, int32_t attr) override {
    // Sets timeLeft, without which the next Update would dismiss the new drones.
    SpecialSkillStealDronesShared::OnTimelineEventSpecialSkill(index, powerRate, attr);
    const Quat heading = owner->GetOwnerRotation();
    SpawnBullet<BulletStealDroneControlServer>(*owner, PlainBulletServer, BulletType::StealDrone01,
                                               {owner->GetOwnerPosition(), heading},
                                               [this](BulletStealDroneControlServer& spawned) {
                                                 // The control is swapped on arrival, so the earlier
                                                 // one goes on supplying targets until then.
                                                 if (control) control->isDestroyed = true;
                                                 control = &spawned;
                                               });
    const Vec3 start = owner->GetOwnerPosition() + heading * DroneData().startOffset;
    for (size_t i = 0; i < drones.size(); ++i) {
      // The callback may run after the loop, so it takes a copy of the index. All the drones start
      // from one point and part on their way.
      SpawnBullet<BulletStealDroneServer>(*owner, PlainBulletServer, StealDroneTypes[i], {start, heading},
                                          [this, i](BulletStealDroneServer& spawned) {
                                            if (drones[i]) drones[i]->End();
                                            drones[i] = &spawned;
                                            spawned.skill = this;
                                          });
    }
  }

  void Update(float deltaTime) override {
    // As soon as the owner is no valid target, the rest of the time is lost and the drones end.
    timeLeft = owner->IsValidAimTarget() ? std::max(0.0f, timeLeft - deltaTime) : 0;
    // This runs in every frame, because a drone whose template was still loading may arrive after the end.
    if (!IsActive()) return Dismiss();

    const bool hasTargets = control && control->GetTargetCount() > 0;
    // The yaw stands still while there are targets. Otherwise each turn of the owner would move
    // the corners from which SendToNearestTarget chooses, and the drones could change targets.
    if (!hasTargets) ownerDirAngle = ToEuler(owner->GetOwnerRotation()).y;
    for (size_t i = 0; i < drones.size(); ++i) {
      // A slot may be empty while its drone is loading, and an ending drone gets no more orders.
      if (!drones[i] || drones[i]->IsEnding()) continue;
      hasTargets ? SendToNearestTarget(i) : drones[i]->Return(GetWaitPosition(i));
    }
  }

  // The damage rules count its blows as a gang action's.
  void CreateAttack(const Vec3& position) {
    const StealDronesData& data = DroneData();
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
  // The corners of a triangle around the owner.
  Vec3 GetWaitPosition(size_t index) const {
    // The corners lie at -60, 60 and 180 degrees from the kept yaw, so they are 120 degrees apart.
    const Quat corner = FromEuler({0, ownerDirAngle + 120 * float(index) - 60, 0});
    return owner->GetOwnerPosition() + Axis::Up + corner * Vec3(0, 0, DroneData().partRadius);
  }

  void SendToNearestTarget(size_t index) const {
    const Ref<PlayerServer> target = control->GetTarget(GetWaitPosition(index));
    // With several targets, all may be out of reach of this corner though near the owner. The
    // drone then keeps its last point and state.
    if (!target) return;
    // The offsets let the drones take different places around a target they share, and turn with
    // the owner rather than with the target.
    drones[index]->Send(target->GetAimTargetPosition() + owner->GetOwnerRotation() * DroneData().attackOffsets[index]);
  }

  void Dismiss() const {
    if (control) control->isDestroyed = true;
    for (const Ref<BulletStealDroneServer>& drone : drones) {
      if (drone) drone->End();
    }
  }

  Ref<BulletStealDroneControlServer> control;
  std::array<Ref<BulletStealDroneServer>, StealDroneTypes.size()> drones;
  float ownerDirAngle = 0;  // the owner's yaw when nobody was within reach
};

// The skill gives the point and the state, and this carries them out. Without the skill nobody
// would send the drone or end it, so it ends itself.
void BulletStealDroneServer::Update(float deltaTime) {
  if (!skill) return End();
  const StealDronesData& data = StealDataOf(*this);
  FlyDrone(*this, targetPosition, data.droneSpeed, deltaTime);
  // Counts in every state, so a drone that has been on its way long enough strikes as soon as it
  // arrives.
  attackInterval -= deltaTime;
  if (GetState() != State::Attack || attackInterval > 0) return;
  attackInterval = data.attackInterval;
  skill->CreateAttack(object->Position());
}

// --- The clients ---

class SpecialSkillStealDronesClient final : public SpecialSkillStealDronesShared {
 public:
  void ViewArea(FxFieldArea& area) const override { ShowCircleAround(area, DroneData().allRadius); }

  void Update(float deltaTime) override {
    // This exit comes before the countdown, so only the update in which timeLeft runs out gets
    // past the next check, and the voice is heard at most once for each use.
    if (!IsActive()) return;
    timeLeft -= deltaTime;
    if (IsActive() || owner->ActorRole() != ActorType::Local || owner->IsKnockOut()) return;
    owner.As<PlayerOnClient>()->Say(SoundDefine::VoiceGroupId::Skill_End);
  }
};

class BulletStealDroneClient final : public ReplicaBullet<StealDroneState> {
 public:
  // The three templates share this class, so the component is looked up or added on the object
  // that each of them gives.
  static Ref<Bullet> Attach(SceneObject& object) { return object.GetOrAdd<BulletStealDroneClient>(); }

  void Fields(FieldVisitor& f) override {
    f("droneAnimator", droneAnimator);
    f("fxBlow", fxBlow);
  }
  void Setup() override {
    PlayLoop("Sound/SE/Actors/ch_006_fh/se_ch006fh_skill_loop00");
    OutlineDrone(*this);
  }

 private:
  void ReadRecord(const Packet::BulletSync& record) override { syncPosition = Unpack(record.position); }

  void OnStateChanged(State state, State) override {
    // Blows are not triggered here, because the state may stay Attack for several of them; Update
    // times them.
    if (state == State::Moving) droneAnimator->SetTrigger(NameHash("trg_move"));
  }

  void Update(float deltaTime) override {
    FollowDroneRecord(*this, syncPosition, deltaTime);
    attackInterval -= deltaTime;
    if (GetState() != State::Attack || attackInterval > 0) return;
    // The same interval as on the server, counted here because ReadRecord learns of no single
    // blow.
    attackInterval = StealDataOf(*this).attackInterval;
    droneAnimator->SetTrigger(NameHash("trg_attack"));
    PlaySeAt("Sound/SE/Actors/ch_006_fh/se_ch006fh_skill_hit00", object->Position());
    // The blow shows a little in front of the drone, while the server's volume is centred on the
    // drone itself.
    EffectManager::I()->CreateEffect({.path = fxBlow, .position = object->Position() + object->Forward() * 0.8f});
  }

  Ref<Animator> droneAnimator;
  std::string fxBlow;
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
