// Judgement's gang action: a handcuff on a chain catches the nearest target ahead, yanks it to the thrower and knocks
// it down. The spawned object decides who is caught, and its replica moves the cuff of the thrower's model.

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "battle/attack/AttackServer.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/drones/DroneServer.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "core/game/Layers.h"
#include "engine/assets/Settings.h"
#include "engine/effects/LineRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "render/effects/EffectManager.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

// Throws a cuff that looks for a target in a box ahead, then pulls the target towards the thrower
// and hits it. The weapon's timeline event spawns the server's object, which goes from Draw to
// DrawHit on a catch and to Pull after half a second; on entering Pull it moves the target and
// asks the weapon for the attack. The target's id travels in the record. The replica runs on the
// same two times, draws cuff and chain between hand and target, and applies the pull itself when
// the target is the local player.
struct HandcuffData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("range", range);
    f("width", width);
    f("height", height);
    f("pullingForce", pullingForce);
    f("curveDistanceToPullingForceRate", curveDistanceToPullingForceRate);
    f("duration", duration);
    hit.Fields(f);
  }

  float range = 0;  // these three give the box in which it catches
  float width = 0;
  float height = 0;
  Vec3 pullingForce;  // z is towards the thrower
  // Scales the pull by the level distance between target and thrower; the default of 1 makes the
  // distance irrelevant.
  Curve curveDistanceToPullingForceRate = Curve::Constant(1);
  float duration = 0;  // of the action at least, and of the hit's volume
  HitData hit;
};

// Draw: it flies out. DrawHit: it flies to a target.
enum class HandcuffState { Draw, DrawHit, Pull, Exit = -1 };

// Seconds after the throw.
constexpr float PullTime = 0.5f;
// The half second after PullTime is when an empty cuff comes back to the hand. Server and replica
// both end by this time.
constexpr float PlayTime = 1;

const HandcuffData& HandcuffOf(const PlayerShared& thrower) {
  return RecordOf<HandcuffData>(*thrower.status.gangAction);
}

// The server's catch and the marker in the preview both come from here, so they share one box and
// one angle of sight.
Ref<AimTarget> FindCatch(const PlayerShared& thrower, const RigidPose& start) {
  constexpr float SightAngle = 120;
  const HandcuffData& data = HandcuffOf(thrower);
  return FindTargetAhead(thrower, start, {data.width, data.height, data.range}, SightAngle);
}

void PullTarget(AimTarget& target, const Vec3& pullPosition, const HandcuffData& data) {
  const Vec3 way = ProjectOnPlane(pullPosition - target.GetOwnerPosition(), Axis::Up);
  // The pull is turned to point at the thrower on the level. If he stands 8 m away along x, a
  // force of (0, 2, 10) and a curve value of 0.5 at 8 give (5, 1, 0).
  const Vec3 pull =
      LookRotation(way) * data.pullingForce * data.curveDistanceToPullingForceRate.Evaluate(glm::length(way));
  if (auto* player = dynamic_cast<PlayerShared*>(&target)) {
    // A player who is invincible, or whose effects guard against knocks, isn't moved. For others
    // the force velocity is replaced, not added to, so a second call doesn't double it.
    if (!player->IsInvincible() && !player->statusEffects.HasGuardKnockOrDown()) player->motion.forceVelocity = pull;
  } else if (auto* drone = dynamic_cast<DroneServer*>(&target)) {
    drone->Pull(pull);
  }
}

class WeaponHandcuffShared : public ChargedAction {
 public:
  float Range() const override { return Cuff().range; }
  bool IsFireEnd() const override { return IsClipOver(Cuff().duration); }

 protected:
  const HandcuffData& Cuff() const { return RecordOf<HandcuffData>(*this); }
};

class WeaponHandcuffServer final : public WeaponHandcuffShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent& event) override;

  // The hit goes through a small volume set on the target's centre, not straight to the target.
  // The volume stays where it was put, so it has to be made at the moment of the pull.
  void AttackTarget(AimTarget& target) {
    constexpr float BoxSize = 0.5f;
    AttackParam attack = MakeAttack(Cuff().hit);
    attack.range = 1;
    attack.damageReaction = AttackReaction::Down;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Vec3 position = target.CenterPosition();
    const Ref<AttackServer> volume = TakeVolume(position, owner->GetOwnerRotation(), std::move(attack));
    volume->SetShapeBox(position, owner->GetOwnerRotation(), Vec3(BoxSize), AttackServer::BoxCenter::AtPosition);
    volume->SetDuration(Cuff().duration);
  }
};

class BulletHandcuffServer final : public ServerBullet<HandcuffState> {
 public:
  // The point is fixed at the throw: a thrower who walks on doesn't change where the target is
  // pulled.
  void Setup() override { pullPosition = Owner()->CenterPosition(); }

 private:
  void Update(float) override {
    // The search is repeated at each update until something is caught or the pull begins. The
    // first catch is final, because it leaves the Draw state.
    if (GetState() == State::Draw) {
      hitTarget = FindCatch(*Owner(), {object->Position(), object->Rotation()});
      if (hitTarget) SetState(State::DrawHit);
    }
    // This comes before the change to Pull, so a thrower who is knocked out within the first half
    // second pulls nobody.
    if (time > PlayTime || Owner()->IsKnockOut()) return End();
    if (time > PullTime) SetState(State::Pull);
  }

  void OnStateChanged(State state, State) override {
    // Pull is also reached with an empty cuff, and a target caught earlier may no longer be valid
    // by now; in both cases nothing is pulled or hit.
    if (state != State::Pull || !hitTarget || !hitTarget->IsValidAimTarget()) return;
    PullTarget(*hitTarget, pullPosition, HandcuffOf(*Owner()));
    // The cast relies on the thrower's gang action being the weapon that spawned this object.
    static_cast<WeaponHandcuffServer&>(*Owner()->status.gangAction).AttackTarget(*hitTarget);
  }

  void WriteRecord(Packet::BulletSync& record) override {
    if (hitTarget) record.targetId = hitTarget->GetObjectId();
  }

  Vec3 pullPosition;
  Ref<AimTarget> hitTarget;
};

void WeaponHandcuffServer::OnTimelineEventSkill(const HeroAttackEvent& event) {
  const Vec3 hand = owner->timelineEventHandler->GetEventWorldPosition(event).position;
  Quat rotation = owner->localCurrentKey.GetAttackRotation();
  // A bot doesn't use the rotation from the key: it aims from the hand at its attack target, or
  // straight ahead when it has none.
  if (owner->IsBot()) {
    rotation = owner->attackTarget ? LookRotation(owner->attackTarget->GetAimTargetPosition() - hand)
                                   : owner->GetOwnerRotation();
  }
  SpawnBullet<BulletHandcuffServer>(*owner, "Bullet/HandcuffObjectServer", BulletType::Handcuff, {hand, rotation});
  owner->onAttack();
}

class WeaponHandcuffClient final : public WeaponHandcuffShared {
 public:
  // The client spawns nothing here; its cuff is the replica of the server's object.
  void OnTimelineEventSkill(const HeroAttackEvent&) override { owner->onAttack(); }

 private:
  void BeginPreview(FxFieldArea& area) override {
    area.SetResourceType(FxFieldArea::ResourceType::Custom08);
    area.SetSquare(Range(), Cuff().width);
    area.EnableLine();
    area.SetLineWidth(Cuff().width / 4);
  }

  void UpdateAim(KeyInput&) override {
    const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner);
    // The pitch comes from the camera and the yaw from the owner's body. Without a cockpit the
    // last rotation stays.
    if (cockpit) SetAttackRotation({cockpit->GetCameraAngle(), ToEuler(owner->GetOwnerRotation()).y});
  }

  void UpdatePreview(FxFieldArea& area) override {
    const Quat aim = owner->localCurrentKey.GetAttackRotation();
    const Vec3 start = owner->GetOwnerPosition() + Axis::Up * 0.5f;
    area.ApplyLine(std::array{start, start + aim * Vec3(0, 0, Range())});

    const Ref<AimTarget> target = FindCatch(*owner, {owner->CenterPosition(), aim});
    area.SetVisibleMarker(bool(target));
    if (target) area.UpdateMarkerPosition(target->GetAimTargetPosition());
  }
};

class BulletHandcuffClient final : public ReplicaBullet<HandcuffState> {
 public:
  void Setup() override {
    pullPosition = Owner()->CenterPosition();
    handcuff = Owner()->actor->object->FindDeepChild("ch_008_pm01_wpA001_w2_04");
    // The bone belongs to the thrower's model and outlives this object, so its pose is kept for
    // PutBack.
    if (handcuff) restPose = {handcuff->LocalPosition(), handcuff->LocalRotation()};
    chain = EffectManager::I()->CreateEffect({.path = "Fx/fx_ch_pm_00/fx_pm_ga_chain"});
  }

  // After the clips and the springs have posed the model.
  void LateStep() override {
    constexpr Vec3 HandOffset{-0.2f, 0.35f, 0.5f};
    const Ref<PlayerShared> thrower = Owner();
    if (IsEnding() || !thrower) return;
    const Vec3 hand = thrower->CenterPosition() + thrower->GetOwnerRotation() * HandOffset;
    const Vec3 end =
        target ? target->GetAimTargetPosition() : hand + object->Rotation() * Vec3(0, 0, HandcuffOf(*thrower).range);
    // A cuff with a target stays on it, while an empty one returns: at 0.75 seconds the way out is
    // 1 and the way back 0.5, which puts it halfway, and at 1 second it is in the hand again.
    const float back = target ? 0 : InverseLerp(PullTime, PlayTime, time);
    const Vec3 position = Lerp(hand, end, Clamp01(time / PullTime) - back);

    if (handcuff) handcuff->SetPose(position, object->Rotation() * FromEuler({311, 331, 310}));
    if (!chain) return;
    chain->SetPosition(position);
    chain->GetInChildren<LineRenderer>()->points.assign({hand, position});
  }

 private:
  void ReadRecord(const Packet::BulletSync& record) override {
    ReplicaBullet::ReadRecord(record);
    // The first known target is kept, so a later record can't make the chain jump to another one.
    if (!target) target = TargetOf(record);
  }

  // It pulls when its own timer runs out or when the server's record says so, whichever comes first.
  void Update(float) override {
    if (time > PlayTime) return End();
    // The exchange stands last, so the flag is set only once there is a target and it is time;
    // after that no further pull can happen.
    if (target && (time > PullTime || GetState() == State::Pull) && !std::exchange(hasPulled, true)) Pull();
  }

  void OnStateChanged(State, State) override {
    if (IsEnding()) PutBack();
  }

  void Pull() {
    if (!target->IsValidAimTarget()) return;
    EffectManager::I()->CreateEffect(
        {.path = "Fx/fx_ch_pm_00/fx_pm_ga_hit", .position = target->GetAimTargetPosition(), .parent = target->object});
    PlaySeAt("Sound/SE/Actors/ch_008_pm/se_ch008pm_action_hit00", target->GetAimTargetPosition());
    // The local player moves by itself, so it is pulled here.
    const Ref<PlayerShared> player = target.As<PlayerShared>();
    if (player && player->ActorRole() == ActorType::Local) PullTarget(*player, pullPosition, HandcuffOf(*Owner()));
  }

  void OnDestroy() override { PutBack(); }

  // This runs at the end and again on destruction, whichever way the object goes. Clearing the
  // bone keeps the second call from resetting a model that something else may have posed since.
  void PutBack() {
    if (handcuff) handcuff->SetLocalPose(restPose.position, restPose.rotation);
    handcuff = nullptr;
    Game::Fx::Stop(chain, /*moveSceneRoot=*/false);
  }

  Vec3 pullPosition;
  Ref<AimTarget> target;
  bool hasPulled = false;
  Ref<SceneObject> handcuff;  // a bone of the thrower's weapon
  RigidPose restPose;
  Ref<SceneObject> chain;
};

const RegisteredSettings<HandcuffData> handcuffDataClass;
const WeaponKind<WeaponHandcuffServer, WeaponHandcuffClient> handcuffKind(WeaponType::Handcuff, "handcuff",
                                                                          WeaponKindEntry::Start::Replayed);
const BulletKind<BulletHandcuffClient> thrownCuffKind(BulletType::Handcuff, PlainBulletClient);

}  // namespace

}  // namespace Qel
