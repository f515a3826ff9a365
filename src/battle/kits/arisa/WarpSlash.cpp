// Arisa's gang action takes her behind the nearest target ahead, and cuts it. A spawned object chooses the target on
// the server, and its replicas tell the clients.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/arisa/Warp.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "core/helpers/Vectors.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Rigidbody.h"
#include "render/effects/EffectManager.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

struct WarpSlashData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("aimHeight", aimHeight);
    f("range", range);
    f("width", width);
    f("height", height);
    f("duration", duration);
    f("warpTime", warpTime);
    f("damageTime", damageTime);
    f("damageRadius", damageRadius);
    hit.Fields(f);
  }

  float aimHeight = 0;  // these four give the box in which it finds its target
  float range = 0;
  float width = 0;
  float height = 0;
  float duration = 0;  // of the hit's volume
  float warpTime = 0;  // both from the release
  float damageTime = 0;
  float damageRadius = 0;
  HitData hit;
};

// The weapon's own steps, which each side goes through by its own clock. The enum below belongs to
// the spawned object, and is what the server sends.
enum class WarpSlashStep { Search, TargetFound, TargetNotFound, Warp, Attack };
enum class WarpSlashState { TargetNotFound, TargetFound, Exit = -1 };

// StartFireState opens the search, SetWarpTarget closes it with a target, UpdateFireAction then
// warps and strikes at their times, and EndFireState returns to Search. The server's object and
// its client replicas both deliver the target through SetWarpTarget.
class WeaponWarpSlashShared : public ChargedAction, public StateMachine<WarpSlashStep> {
 public:
  static WeaponWarpSlashShared& Of(const Bullet& bullet) {
    return dynamic_cast<WeaponWarpSlashShared&>(*bullet.Owner()->status.gangAction);
  }

  const WarpSlashData& Tuning() const { return RecordOf<WarpSlashData>(*this); }
  float Range() const override { return Tuning().range; }

  // Looks through a box that starts at aimHeight above her position and points along her aim. The
  // client's preview and the server's object share this search, so the marker follows the same
  // rules as the real choice.
  Ref<AimTarget> SearchTarget() const {
    constexpr float SightAngle = 90;
    const WarpSlashData& data = Tuning();
    const RigidPose start{owner->GetOwnerPosition() + Axis::Up * data.aimHeight, AimRotation()};
    return FindTargetAhead(*owner, start, {data.width, data.height, data.range}, SightAngle);
  }

  void SetWarpTarget(Ref<AimTarget> target) {
    // The first target stands. A repeated record finds the weapon in a later step, and one that
    // arrives after the action finds it in Search, so both are dropped.
    if (GetState() != State::TargetNotFound || !target || !target->IsValidAimTarget()) return;
    warpTarget = target;
    SetState(State::TargetFound);
    owner->actor->SetInteger(Actor::hash_int_action_type, 0);
    owner->actor->SetTrigger(Actor::hash_trg_state_gang_action_end);
  }

  void StartFireState() override {
    SetState(State::TargetNotFound);
    fireTime = 0;
    owner->actor->SetInteger(Actor::hash_int_action_type, -1);
    // A trigger left from an earlier action would act before a target is found.
    owner->actor->ResetTrigger(Actor::hash_trg_state_gang_action_end);
  }

  void UpdateFireAction(const KeyInput&, float deltaTime) override {
    fireTime += deltaTime;
    if (!warpTarget) return;
    // At most one step is taken per update. With a warpTime of 0.3 and a damageTime of 0.5, a long
    // frame that brings fireTime to 0.6 warps her now and strikes in the next update, so the blow
    // comes after she has been moved.
    if (GetState() == State::TargetFound && fireTime >= Tuning().warpTime) {
      SetState(State::Warp);
      WarpToTarget();
    } else if (GetState() == State::Warp && fireTime >= Tuning().damageTime) {
      SetState(State::Attack);
      AttackTarget(*warpTarget);
      owner->onAttack();
    }
  }

  bool IsFireEnd() const override {
    constexpr float LongestAction = 2;
    // A miss may end with its clip, and a hit after the blow. The limit of two seconds ends an
    // action that gets stuck between the two.
    const bool isDone = GetState() == State::Attack || GetState() == State::TargetNotFound;
    return fireTime >= LongestAction || (isDone && IsClipOver(Tuning().warpTime));
  }

  void EndFireState() override {
    SetState(State::Search);
    chargeLevel.value = 0;
    warpTarget = nullptr;
  }

 protected:
  virtual void AttackTarget(AimTarget& target) = 0;

 private:
  Quat AimRotation() const {
    // A pitch that is not finite counts as level. The yaw comes from her body, so it needs no such
    // check.
    const float pitch = owner->localCurrentKey.attackRotationX;
    return FromEuler({std::isfinite(pitch) ? pitch : 0, ToEuler(owner->GetOwnerRotation()).y, 0});
  }

  void WarpToTarget() const {
    constexpr float DistanceBehind = 2;
    // WarpBehind returns the way she went, so its reverse faces the target that she has passed. A
    // warp along yaw 0 leaves her at yaw 180.
    const float yaw = YawOf(-WarpBehind(*owner, warpTarget->GetOwnerPosition(), DistanceBehind));
    owner->rigidbody->SetRotation(FromEuler({0, yaw, 0}));
    // Turns the steering player's camera too, which would otherwise keep its old direction while
    // she turns round.
    if (const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner)) cockpit->lookPointEulerAngles = {0, yaw};
  }

  Ref<AimTarget> warpTarget;
  float fireTime = 0;
};

class BulletWarpSlashServer final : public ServerBullet<WarpSlashState> {
  void Update(float) override {
    constexpr float TellingTime = 0.5f;
    if (GetState() == State::TargetFound) {
      // The object stays for half a second after the find, so that its replicas have time to carry
      // the target to the clients.
      if (stateTime > TellingTime) End();
      return;
    }
    WeaponWarpSlashShared& weapon = WeaponWarpSlashShared::Of(*this);
    // The search runs in each update up to warpTime, so a target that steps into the box after the
    // release still counts.
    if (time > weapon.Tuning().warpTime) return End();
    hitTarget = weapon.SearchTarget();
    if (!hitTarget) return;
    SetState(State::TargetFound);
    weapon.SetWarpTarget(hitTarget);
  }

  // The rotation holds the target's position.
  void WriteRecord(Packet::BulletSync& record) override {
    if (!hitTarget) return;
    record.targetId = hitTarget->GetObjectId();
    record.rotation = Packet::Pack(hitTarget->GetOwnerPosition());
  }

  Ref<AimTarget> hitTarget;
};

class BulletWarpSlashClient final : public ReplicaBullet<WarpSlashState> {
  void ReadRecord(const Packet::BulletSync& record) override {
    // Before TargetFound the record names no target, and its rotation does not hold a position.
    if (record.state != static_cast<int32_t>(State::TargetFound) || !Owner()) return;
    WeaponWarpSlashShared::Of(*this).SetWarpTarget(TargetOf(record));
  }
};

class WeaponWarpSlashServer final : public WeaponWarpSlashShared {
 public:
  void StartFireState() override {
    // This has to come first: SetWarpTarget accepts a target only in the TargetNotFound step.
    WeaponWarpSlashShared::StartFireState();
    SpawnBullet<BulletWarpSlashServer>(*owner, PlainBulletServer, BulletType::WarpSlash,
                                       {owner->CenterPosition(), owner->GetOwnerRotation()});
  }

 private:
  void AttackTarget(AimTarget& target) override {
    // The target need not be a player. A player loses the speeds that could carry it out of the
    // volume.
    if (auto* player = dynamic_cast<PlayerShared*>(&target)) {
      player->rigidbody->velocity = player->motion.moveVelocity = player->motion.forceVelocity = {};
    }
    // Points from the target to her. The volume's centre moves that way by a quarter of the
    // distance, but by 0.5 m at most: 0.3 m at a distance of 1.2 m, and 0.5 m from 2 m on.
    const Vec3 back = owner->GetOwnerPosition() - target.GetOwnerPosition();
    // A human's body is where its client last reported it, which may still be the start of the warp.
    const Vec3 center = target.GetAimTargetPosition() + Normalized(back) * std::min(glm::length(back) / 4, 0.5f);
    AttackParam attack = MakeAttack(Tuning().hit);
    attack.range = 1;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Ref<AttackServer> volume = TakeVolume(center, LookRotation(back), std::move(attack));
    volume->SetShapeSphere(center, Tuning().damageRadius);
    volume->SetDuration(Tuning().duration);
  }
};

class WeaponWarpSlashClient final : public WeaponWarpSlashShared {
  void BeginPreview(FxFieldArea& area) override {
    area.SetResourceType(FxFieldArea::ResourceType::Custom05);
    area.SetSquare(Tuning().range, Tuning().width);
    area.EnableLine();
  }

  void UpdateAim(KeyInput&) override {
    const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner);
    // The camera gives the pitch and her body the yaw, the same mix that AimRotation uses.
    if (cockpit) SetAttackRotation({cockpit->GetCameraAngle(), ToEuler(owner->GetOwnerRotation()).y});
  }

  void UpdatePreview(FxFieldArea& area) override {
    const Vec3 start = owner->GetOwnerPosition() + Axis::Up * 0.5f;
    owner->attackTarget = SearchTarget();
    const Vec3 ahead = start + owner->GetOwnerRotation() * Vec3(0, 0, Range());
    // With no target, the line runs the full range straight ahead of her body, whatever the
    // camera's pitch.
    area.ApplyLine(std::array{start, owner->attackTarget ? owner->attackTarget->CenterPosition() : ahead});
    area.SetVisibleMarker(bool(owner->attackTarget));
    if (owner->attackTarget) area.UpdateMarkerPosition(owner->attackTarget->GetAimTargetPosition());
  }

  void AttackTarget(AimTarget& target) override {
    if (!IsVisualClient()) return;
    const Vec3 position = target.GetAimTargetPosition();
    EffectManager::I()->CreateEffect({.path = "Fx/fx_ch_sg_00/fx_sg_ga_hit", .position = position});
    PlaySeAt("Sound/SE/Actors/ch_005_sg/se_ch005sg_action_hit00", position);
  }
};

const RegisteredSettings<WarpSlashData> warpSlashDataClass;
const WeaponKind<WeaponWarpSlashServer, WeaponWarpSlashClient> warpSlashKind(WeaponType::WarpSlash, "warpSlash",
                                                                             WeaponKindEntry::Start::Replayed);
const BulletKind<BulletWarpSlashClient> slashObjectKind(BulletType::WarpSlash, PlainBulletClient);

}  // namespace

}  // namespace Qel
