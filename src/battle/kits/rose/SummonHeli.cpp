/*
 * Spawns a helicopter for the skill's owner, fights with it on the server and draws a smoothed
 * copy of it on the clients. The server's helicopter descends, picks a target, turns towards it
 * and fires, taking the gun's damage volumes from the skill through Strike and launching missiles
 * as bullets of their own. A shot holds the state Fire or FireMissile until a record has carried
 * its aimed point to the clients, which turn it into effects. Settings and skill are reached
 * through the bullet's owner, so both sides depend on that owner still having this skill.
 */
#include "battle/kits/rose/SummonHeli.h"

#include "audio/SeEmitter.h"
#include "battle/attack/AttackServer.h"
#include "battle/attack/ShotRay.h"
#include "battle/kits/common/Flight.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/weapons/GangSkill.h"
#include "core/helpers/Vectors.h"
#include "engine/assets/Settings.h"
#include "engine/base/Random.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "render/effects/EffectManager.h"
#include "render/effects/InOutEffect.h"
#include "render/indicators/FxFieldArea.h"
#include "render/movers/MoveToTarget.h"

namespace Qel {

namespace {

// Fire and FireMissile last for one record, whose position is the point that was aimed at.
enum class HeliState { Descending, Hovering, Attack, Fire, FireMissile, Ascending, Exit = -1 };

constexpr Vec3 GunOffset{0, -2.75f, 2.75f};

// Returns the offsets of the left and the right missile pod in turn.
Vec3 NextMissileOffset(bool& rightOrder) { return {std::exchange(rightOrder, !rightOrder) ? -3 : 3, -1.6f, -0.2f}; }

// The ray starts 10 above the helicopter, so ground slightly above it is found too, and reaches 90
// below it. If nothing is hit, the helicopter's own position stands in for the ground.
Vec3 GroundBelowHeli(const SceneObject& heli) {
  const Ray ray{heli.Position() + Axis::Up * 10.0f, -Axis::Up};
  const RaycastHit ground = Physics::Raycast(ray, 100, {GroundLayers | ShotStopLayers, heli});
  return ground ? ground.point : heli.Position();
}

// --- The server ---

// The first eight players who have come within the helicopter's range, team mates included.
class AutoAttackTarget {
 public:
  // Does nothing if it holds the player already, or is full.
  void Add(const Ref<PlayerServer>& player) {
    if (std::ranges::find(candidates, player) != candidates.end()) return;
    const auto empty = std::ranges::find_if(candidates, [](const Ref<PlayerServer>& slot) { return !slot; });
    if (empty != candidates.end()) *empty = player;
  }
  // Leaves a gap instead of moving the others up, and Add fills the first gap. With A, B and C in
  // the slots, A's leaving makes B the target; if D then comes, D takes the first slot and Get
  // returns D.
  void Remove(const Ref<PlayerServer>& player) { std::ranges::replace(candidates, player, Ref<PlayerServer>()); }
  Ref<PlayerServer> Get() const {
    const auto found = std::ranges::find_if(candidates, [](const Ref<PlayerServer>& slot) { return bool(slot); });
    return found == candidates.end() ? nullptr : *found;
  }

 private:
  std::array<Ref<PlayerServer>, 8> candidates;
};

}  // namespace

class BulletHeliServer final : public ServerBullet<HeliState> {
 public:
  // The ground is looked up once, at the spawn. Range, hovering height and the missiles' aim are
  // measured from this point, not from the moving helicopter.
  void Setup() override { groundPosition = GroundBelowHeli(*object); }

  // The skill calls this too, when a newer helicopter takes over. The check keeps one that is
  // already ending from being sent back into its climb.
  void Depart() {
    if (!IsEnding()) SetState(State::Ascending);
  }

 private:
  void Update(float deltaTime) override {
    const SummonHeliData& data = HeliDataOf(*this);
    // The same height is flown down and up again, at speeds that fit the two times. A start at 20
    // and a hovering height of 8 give 12: down at 4 per second for a descendingTime of 3, up at 6
    // per second for an ascendingTime of 2.
    const float climb = data.startOffset.y - data.hoveringHeight;
    SearchPlayers(data.range);
    if (GetState() == State::Descending) {
      const float descendingSpeed = -climb / data.descendingTime;
      object->SetPosition(object->Position() + Axis::Up * (descendingSpeed * deltaTime));
      if (time < data.descendingTime) return;
      // The descent was reckoned from the owner's height and in uneven steps, so the exact height
      // above the ground is set at its end.
      object->SetPosition(groundPosition + Axis::Up * data.hoveringHeight);
      SetState(State::Hovering);
    } else if (GetState() == State::Ascending) {
      const float ascendingSpeed = climb / data.ascendingTime;
      object->SetPosition(object->Position() + Axis::Up * (ascendingSpeed * deltaTime));
      // The climb can begin early, when the owner drops out or a new helicopter is called, so it
      // is timed by its own state and not by the helicopter's age.
      if (stateTime >= data.ascendingTime) End();
    } else if (time > data.descendingTime + data.summonTime || !Owner()->IsValidAimTarget()) {
      Depart();
    } else {
      // The intervals run on while a shot waits for its record, but Fight is held back until then,
      // so that no new shot overwrites the aimed point before it is sent.
      gatlingAttackInterval -= deltaTime;
      missileAttackInterval -= deltaTime;
      if (GetState() == State::Hovering || GetState() == State::Attack) Fight(data, deltaTime);
    }
  }

  // The target is chosen anew on each call. While it lies further to the side than attackAngle,
  // the helicopter turns and doesn't fire; the height is left out of that angle, since it would
  // otherwise count against a target far below.
  void Fight(const SummonHeliData& data, float deltaTime) {
    attackTarget = CheckTarget(data.range);
    SetState(attackTarget ? State::Attack : State::Hovering);
    if (!attackTarget) return;

    const Vec3 way = ProjectOnPlane(attackTarget->GetOwnerPosition() - object->Position(), Axis::Up);
    if (Angle(way, object->Forward()) > data.attackAngle) {
      return object->SetRotation(RotateTowards(object->Rotation(), LookRotation(way), data.rotateSpeed * deltaTime));
    }
    if (gatlingAttackInterval <= 0) FireGun(data);
    if (missileAttackInterval <= 0) FireMissile(data);
  }

  bool IsInRange(const Ref<PlayerServer>& player, float range) const {
    return player && player->GetObjectId() != ownerId && player->IsValidAimTarget() &&
           IsDistanceLess(player->GetOwnerPosition(), groundPosition, range);
  }

  // This runs during the descent as well, so targets are known on arrival. Players who leave the
  // range or can no longer be aimed at give up their slot.
  void SearchPlayers(float range) {
    for (const Ref<PlayerServer>& player : battleServer->players) {
      IsInRange(player, range) ? autoAttackTarget.Add(player) : autoAttackTarget.Remove(player);
    }
  }

  // Whom its owner aims at, or else one who has come into range.
  Ref<PlayerServer> CheckTarget(float range) const {
    const Ref<PlayerServer> wanted = Owner()->attackTarget.As<PlayerServer>();
    return IsInRange(wanted, range) ? wanted : autoAttackTarget.Get();
  }

  // The shot is a capsule from the muzzle through the scattered point. It is half as long again as
  // the range because the gun fires from above: at a range of 20 and a height of 8, the slanting
  // way is already about 21.5.
  void FireGun(const SummonHeliData& data) {
    const Vec3 muzzle = object->Position() + object->Rotation() * GunOffset;
    attackPosition = data.gatlingGun.Scatter(attackTarget->GetOwnerPosition());
    const Quat aim = LookRotation(attackPosition - muzzle);
    const Ref<AttackServer> volume = SpecialSkillSummonHeliServer::Of(*this).Strike(data.gatlingGun, muzzle, aim);
    volume->attackParam.senderObjectId = GetObjectId();
    volume->SetShapeCapsuleZ(muzzle, aim, data.range * 1.5f, data.gatlingGun.radius);
    gatlingAttackInterval = data.gatlingGun.attackInterval;
    SetState(State::Fire);
  }

  void FireMissile(const SummonHeliData& data) {
    const Vec3 pod = object->Position() + object->Rotation() * NextMissileOffset(missileRightOrder);
    const Vec3 way = attackTarget->GetOwnerPosition() - groundPosition;
    // A target nearer than the minimum radius is aimed past, in the same direction: at a distance
    // of 2 with a minimum of 5, the point lies 5 away. The scatter comes afterwards and can still
    // shift it inwards.
    const float distance = std::max(glm::length(way), data.missileAttackMinRadius);
    attackPosition = data.missileExplosion.Scatter(groundPosition + Normalized(way) * distance);
    LaunchHeliMissile(*Owner(), {pod, LookRotation(attackPosition - pod)});
    missileAttackInterval = data.missileExplosion.attackInterval;
    SetState(State::FireMissile);
  }

  // For a shot, the record's position is the aimed point instead of the helicopter's own. Going
  // back to Attack sends the shot once and lets Fight go on.
  void WriteRecord(Packet::BulletSync& record) override {
    if (GetState() != State::Fire && GetState() != State::FireMissile) return;
    record.targetId = ObjectIdOf(attackTarget);
    record.position = Packet::Pack(attackPosition);
    SetState(State::Attack);
  }

  Vec3 groundPosition;
  Ref<PlayerServer> attackTarget;
  AutoAttackTarget autoAttackTarget;
  Vec3 attackPosition;
  float gatlingAttackInterval = 0;  // the time until the next shot
  float missileAttackInterval = 0;
  bool missileRightOrder = false;
};

SpecialSkillSummonHeliServer& SpecialSkillSummonHeliServer::Of(const Bullet& bullet) {
  return static_cast<SpecialSkillSummonHeliServer&>(*bullet.Owner()->status.gangSkill);
}

Ref<AttackServer> SpecialSkillSummonHeliServer::Strike(const SummonHeliData::AttackSetting& setting,
                                                       const Vec3& position, const Quat& rotation) {
  const Ref<AttackServer> volume = TakeVolume(position, rotation, MakeAttack(setting.hit));
  volume->attackParam.hitSpot = HitSpot::DoNotCheck;
  volume->hitInterval = setting.hitInterval;
  volume->SetDuration(setting.duration);
  return volume;
}

void SpecialSkillSummonHeliServer::OnTimelineEventSpecialSkill(int32_t, float, int32_t) {
  const Quat heading = owner->GetOwnerRotation();
  const Vec3 position = owner->GetOwnerPosition() + heading * RecordOf<SummonHeliData>(*this).startOffset;
  SpawnBullet<BulletHeliServer>(*owner, "Bullet/HeliObjectServer", BulletType::Heli, {position, heading},
                                [this](BulletHeliServer& spawned) {
                                  // The older helicopter has to be sent off before its reference
                                  // is overwritten, or it would stay and fight beside the new one.
                                  if (heli) heli->Depart();
                                  heli = &spawned;
                                });
}

// --- The clients ---

namespace {

class SpecialSkillSummonHeliClient final : public GangSkill {
 public:
  void ViewArea(FxFieldArea& area) const override {
    const SummonHeliData& data = RecordOf<SummonHeliData>(*this);
    ShowCircleAround(area, data.range, {data.startOffset.x, 0, data.startOffset.z});
  }
};

class BulletHeliClient final : public ReplicaBullet<HeliState> {
 public:
  void Fields(FieldVisitor& f) override {
    f("body", body);
    f("groundMarks", groundMarks);
    f("areaObject", areaObject);
  }

  void Setup() override {
    constexpr float DrawnAreaRadius = 10;
    areaObject->SetLocalScale(Vec3(HeliDataOf(*this).range / DrawnAreaRadius));
    gunSound = body->GetOrAdd<SeEmitter>();
    gunSound->option.enableWorldPosition = true;
    PlayLoop("Sound/SE/Actors/ch_007_mr/se_ch007mr_skill_fire00_loop");
  }

 private:
  // A shot's record must not touch syncPosition, or the helicopter would glide towards the point
  // it fired at. The first real position is taken over without gliding, and the ground is searched
  // from there, so groundPosition is set whenever syncPosition is.
  void ReadRecord(const Packet::BulletSync& record) override {
    syncRotation = FromEuler(Unpack(record.rotation));
    const auto state = static_cast<State>(record.state);
    (state == State::Fire || state == State::FireMissile ? attackSyncPosition : syncPosition) = Unpack(record.position);
    if (groundPosition || !syncPosition) return;
    object->SetPosition(*syncPosition);
    groundPosition = GroundBelowHeli(*object);
  }

  void Update(float deltaTime) override {
    body->SetActive(syncPosition.has_value());
    if (!syncPosition) return;
    const float share = FollowShare(deltaTime);
    object->SetPose(Lerp(object->Position(), *syncPosition, share), Slerp(object->Rotation(), syncRotation, share));
    body->SetLocalPose({std::cos(1.5f * time) * 0.3f, std::sin(time) * 0.3f, 0},
                       FromEuler({std::sin(2 * time) * 2, std::cos(2 * time) * 3, 0}));
    groundMarks->SetPosition(*groundPosition + FxFieldArea::HomePositionOffset);
  }

  // A shot is shown on entering its state, and the state is then put back to Attack. Without that,
  // a second Fire record in a row would be no change and its shot would not be seen.
  void OnStateChanged(State state, State) override {
    SetGunSound(state == State::Attack || state == State::Fire || state == State::FireMissile);
    if (state == State::Ascending) PlayEnding();
    if (state != State::Fire && state != State::FireMissile) return;
    if (syncPosition && Owner()) state == State::Fire ? ShowShot() : ShowLaunch();
    SetState(State::Attack);
  }

  // Acts just when the value changes, so going from Attack to Fire and back doesn't start the loop
  // again.
  void SetGunSound(bool isFiring) {
    if (std::exchange(isGunSounding, isFiring) == isFiring) return;
    if (isFiring)
      return gunSound->Reserve("Sound/SE/Actors/ch_007_mr/se_ch007mr_skill_fire00_shot_loop", /*isLoop=*/true);
    gunSound->ReserveLoopEnd("Sound/SE/Actors/ch_007_mr/se_ch007mr_skill_fire00_shot_end");
  }

  // Starts at the swaying body, so that the flash sits on the gun as drawn. The line runs 2 past
  // the aimed point to reach a surface just behind it; the bullet stops at that surface, or else
  // at the line's end.
  void ShowShot() const {
    const SummonHeliData& data = HeliDataOf(*this);
    const Vec3 muzzle = body->Position() + body->Rotation() * GunOffset;
    const Vec3 way = *attackSyncPosition - muzzle;
    const Vec3 beyond = *attackSyncPosition + Normalized(way) * 2.0f;
    const RaycastHit wall = Physics::Linecast(muzzle, beyond, {GroundLayers | ShotStopLayers, *object});
    data.fxMuzzle.Play(muzzle, LookRotation(way), {});
    if (wall) data.fxWallHit.Play(wall.point, LookRotation(wall.normal), {});

    MoveToTarget::Launch(data.fxBullet.Play(muzzle, LookRotation(way), {}), wall ? wall.point : beyond);
  }

  void ShowLaunch() {
    // The client alternates the pods with its own flag, which starts like the server's, so the
    // sides agree as long as no launch is missed.
    const Vec3 pod = body->Position() + body->Rotation() * NextMissileOffset(missileRightOrder);
    HeliDataOf(*this).fxMissileMuzzle.Play(pod, body->Rotation(), {});
  }

  Ref<SceneObject> body;         // it sways about the object
  Ref<SceneObject> groundMarks;  // its shadow and its range
  Ref<SceneObject> areaObject;

  std::optional<Vec3> syncPosition;  // empty while it has only heard of shots
  std::optional<Vec3> attackSyncPosition;
  std::optional<Vec3> groundPosition;
  Quat syncRotation;
  Ref<SeEmitter> gunSound;
  bool isGunSounding = false;
  bool missileRightOrder = false;
};

const RegisteredSettings<SummonHeliData> summonHeliDataClass;
const GangSkillKind<SpecialSkillSummonHeliServer, SpecialSkillSummonHeliClient> summonHeliKind(
    GangSkillType::SummonHeli, "summonHeli");
const BulletKind<BulletHeliClient> heliKind(BulletType::Heli, "Bullet/HeliObjectClient");

}  // namespace

// Shifts the three axes independently, so the points fill a box: an offset of (1, 0.5, 1) around
// (10, 0, 4) gives x from 9 to 11, y from -0.5 to 0.5 and z from 3 to 5.
Vec3 SummonHeliData::AttackSetting::Scatter(Vec3 point) const {
  for (int axis = 0; axis < 3; ++axis) {
    point[axis] += Random::Shared().Range(-attackRandomOffset[axis], attackRandomOffset[axis]);
  }
  return point;
}

// Serves the helicopter and its missiles alike, and needs the bullet's owner and that owner's gang
// skill to exist.
const SummonHeliData& HeliDataOf(const Bullet& bullet) {
  return RecordOf<SummonHeliData>(*bullet.Owner()->status.gangSkill);
}

}  // namespace Qel
