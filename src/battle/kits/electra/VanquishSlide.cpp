// Electra's special skill: she slides ahead, steered by the stick, and bursts in a ball of lightning when she meets
// somebody or her time is up. A spawned object tells the clients when the server's slide has burst.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/player/states/PlayerState.h"
#include "battle/weapons/GangSkill.h"
#include "core/game/Layers.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Camera.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/InputSettings.h"

namespace Qel {

namespace {

// The slide's speeds are those of the gang's action for the state GangSkill.
struct VanquishSlideData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("startTime", startTime);
    f("slideTime", slideTime);
    f("slideCamera", slideCamera);
    f("burstCamera", burstCamera);
    f("slipBrake", slipBrake);
    f("useInputRotation", useInputRotation);
    f("searchColliderRadius", searchColliderRadius);
    f("searchColliderOffset", searchColliderOffset);
    f("radius", radius);
    f("duration", duration);
    f("attackInterval", attackInterval);
    hit.Fields(f);
  }

  float startTime = 0;
  float slideTime = 0;  // at most
  CameraOverride slideCamera;
  CameraOverride burstCamera;
  float slipBrake = 0;  // during the burst
  bool useInputRotation = false;
  float searchColliderRadius = 0;  // of the ball that looks for players ahead
  float searchColliderOffset = 0;
  float radius = 0;  // these three describe the burst
  float duration = 0;
  float attackInterval = 0;
  HitData hit;
};

// Wait and Slide come first in their enumerations because a StateMachine begins at the value 0:
// the skill begins at rest, and a new spawned object already stands for a slide.
enum class SlidePhase { Wait, Start, Slide, Burst };
enum class VanquishState { Slide, Burst, Exit = -1 };

// Goes from Wait through Start and Slide to Burst, and back to Wait in OnEnd. Both sides run these
// phases by themselves; the server's burst also reaches the client's skill through the spawned
// object. The state decides which of the overrides below apply.
class SpecialSkillVanquishSlideShared : public GangSkill, public StateMachine<SlidePhase> {
 public:
  void OnStart() override { SetState(State::Start); }
  void OnEnd() override { SetState(State::Wait); }
  // The burst has no time limit of its own here; it lasts until the actor's animation no longer
  // carries the gang skill's tag.
  bool IsEnd() const override { return GetState() == State::Burst && !owner->actor->IsTagGangSkill(); }

  bool IsFollowPlayer() const override { return GetState() == State::Slide; }
  bool IsRootMotion() const override { return GetState() == State::Start; }
  bool IsOverrideMove() const override { return GetState() == State::Slide || GetState() == State::Burst; }
  // Not in the burst: moveDirectionYaw then keeps its last value, and she slips on in that
  // direction.
  bool IsOverrideRotate() const override { return GetState() == State::Slide; }

  // Makes at most one change of state in a call, and each change sets stateTime back to 0. The
  // search for players runs only in the slide, and only while its time is not yet up.
  void Update(float deltaTime) override {
    stateTime += deltaTime;
    if (GetState() == State::Start && stateTime >= Slide().startTime) {
      SetState(State::Slide);
    } else if (GetState() == State::Slide && (stateTime > Slide().slideTime || SearchEnemy(deltaTime))) {
      SetState(State::Burst);
    }
  }

  void OverrideMove(const KeyInput&, float deltaTime) override {
    constexpr float AirborneHeight = 0.1f;
    const ActionSettings::Action& action = Speeds();
    // In the slide, a speed of 8 with an accel of 10 and a brake of 4 becomes 8.12 after 0.02 s.
    // In the burst, a slipBrake of 20 makes it 7.6. The lower limit is applied last, so even the
    // burst does not slow her below minSpeed.
    const float gain = GetState() == State::Burst ? -Slide().slipBrake : action.accel - action.brake;
    const float speed =
        std::max(std::min(owner->motion.MoveSpeed() + gain * deltaTime, action.maxSpeed), action.minSpeed);
    owner->motion.moveVelocity = FromEuler({0, moveDirectionYaw, 0}) * Vec3(0, 0, speed);

    // She falls the faster the faster she can slide, and so keeps to the ground.
    float rise = owner->rigidbody->velocity.y;
    if (owner->motion.groundDistance > AirborneHeight) rise += Physics::Gravity().y * action.maxSpeed * deltaTime;
    owner->rigidbody->velocity = owner->motion.moveVelocity + Axis::Up * std::max(rise, PlayerShared::FastestFall);
  }

  // The stick changes a turning speed, which turns the direction of the slide; the body then
  // follows that direction at its own rate. Without useInputRotation she keeps the direction in
  // which the slide began.
  void OverrideRotate(const KeyInput& key, float deltaTime) override {
    if (!Slide().useInputRotation) return;
    const ActionSettings::Dash& dash = owner->actionSettings->dash;
    const float side = key.screenDirection.x;
    const float rate = InputSettings::Current().virtualPad.dashInputHorizontalToRotationRate.Evaluate(
        std::abs(side * key.screenDistance));
    if (side != 0 && key.isInputWalk) steeringRotationSpeed += std::copysign(rate * dash.rotateAccel * deltaTime, side);
    // The limit shrinks with the stick's rate, so easing the stick also slows a turn that is under
    // way: at a rate of 0.5 and a rotateSpeedMax of 90, no more than 45 degrees a second remain.
    // The rate must not be negative, or the lower limit would lie above the upper one.
    steeringRotationSpeed = std::clamp(steeringRotationSpeed, -rate * dash.rotateSpeedMax, rate * dash.rotateSpeedMax);
    moveDirectionYaw += steeringRotationSpeed * deltaTime;
    owner->CurrentState()->TurnTowards(moveDirectionYaw, owner->CurrentActionRotateSpeed() * deltaTime);
    // The burst must not turn her back.
    owner->localTempKey.targetRotationYaw = KeyInput::NoYaw;
  }

 protected:
  const VanquishSlideData& Slide() const { return RecordOf<VanquishSlideData>(*this); }

  // Does what each state needs on entry. The subclasses override it and call it first, so their
  // own steps find the motion and the triggers already set.
  void OnStateChanged(State state, State) override {
    Actor& actor = *owner->actor;
    switch (state) {
      case State::Wait: owner->motion.moveVelocity = owner->motion.forceVelocity = {}; return;
      case State::Start:
        actor.SetInteger(Actor::hash_int_skill_type, 1);
        // The end trigger of an earlier use must not cut this one short.
        actor.ResetTrigger(Actor::hash_trg_state_special_skill_end);
        steeringRotationSpeed = 0;
        if (Slide().useInputRotation) {
          // Straight ahead, so that a sideways direction left in the keys does not steer the new
          // slide.
          owner->localCurrentKey.screenDirection = owner->localTempKey.screenDirection = {0, 1};
        }
        return;
      case State::Slide:
        // OverrideMove takes its direction from this yaw, so it has to be set before the first
        // step of the slide. The push of force.z gives the speed from which that step goes on.
        moveDirectionYaw = ToEuler(owner->GetOwnerRotation()).y;
        owner->motion.moveVelocity = owner->GetOwnerRotation() * Vec3(0, 0, Speeds().force.z);
        return;
      case State::Burst:
        actor.SetTrigger(Actor::hash_trg_state_special_skill_end);
        actor.ResetTrigger(Actor::hash_trg_state_special_skill);
        return;
    }
  }

 private:
  const ActionSettings::Action& Speeds() const {
    return owner->actionSettings->GetActionByState(PlayerStateId::GangSkill);
  }

  // Whether another player, of any team, is within this frame's way.
  bool SearchEnemy(float deltaTime) const {
    const Vec3 forward = owner->GetOwnerRotation() * Axis::Forward;
    // The ball starts searchColliderOffset ahead of her position and is cast as far as she moves
    // in this frame: 0.2 m at 10 m/s and 0.02 s.
    const Ray way{owner->GetOwnerPosition() + forward * Slide().searchColliderOffset, forward};
    const QueryFilter players(LayerMask::Of(Game::LayerPlayer, Game::LayerPlayerHit), *owner->object);
    std::array<RaycastHit, 32> buffer;
    const auto hits = Physics::SphereCastAll(way, Slide().searchColliderRadius, owner->motion.MoveSpeed() * deltaTime,
                                             players, buffer);
    return std::ranges::any_of(hits, [this](const RaycastHit& hit) {
      // A collider may belong to a child of the player, so the player is looked for among the
      // parents. One without a player does not count.
      const Ref<PlayerShared> player = hit.collider->object->GetInParents<PlayerShared>();
      return player && player->GetObjectId() != owner->GetObjectId() && player->IsValidAimTarget();
    });
  }

  float steeringRotationSpeed = 0;  // degrees a second
  float moveDirectionYaw = 0;
};

// Rides with its owner and carries the state to the clients; it does no damage itself.
class BulletVanquishServer final : public ServerBullet<VanquishState> {
  void Update(float) override { object->SetPose(Owner()->GetOwnerPosition(), Owner()->GetOwnerRotation()); }
};

class SpecialSkillVanquishSlideServer final : public SpecialSkillVanquishSlideShared {
 public:
  // The damage hangs on the clip's event and not on the change to Burst. The sphere is set around
  // her centre at the moment of the event, and the skill keeps no hold of it.
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) override {
    const Vec3 center = owner->CenterPosition();
    AttackParam attack = MakeAttack(Slide().hit);
    attack.range = Slide().radius;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Ref<AttackServer> volume = TakeVolume(center, owner->GetOwnerRotation(), std::move(attack));
    volume->SetShapeSphere(center, Slide().radius);
    volume->hitInterval = Slide().attackInterval;
    volume->SetDuration(Slide().duration);
  }

 private:
  // Each start spawns a new object, and the later states are passed on to it.
  void OnStateChanged(State state, State previous) override {
    SpecialSkillVanquishSlideShared::OnStateChanged(state, previous);
    if (state != State::Start) return TellClients();
    SpawnBullet<BulletVanquishServer>(*owner, PlainBulletServer, BulletType::Vanquish,
                                      {owner->GetOwnerPosition(), owner->GetOwnerRotation()},
                                      [this](BulletVanquishServer& spawned) {
                                        // An object left from an earlier use ends before the new
                                        // one takes its place. TellClients then passes on the
                                        // state as it is now, in case the skill has already burst
                                        // or ended when the object arrives.
                                        if (syncBullet) syncBullet->End();
                                        syncBullet = &spawned;
                                        TellClients();
                                      });
  }

  // The slide needs no message, since a new object begins in that state. Without an object, or
  // with one that is ending, there is nobody to tell.
  void TellClients() const {
    if (!syncBullet || syncBullet->IsEnding()) return;
    if (GetState() == State::Burst) syncBullet->SetState(VanquishState::Burst);
    if (GetState() == State::Wait) syncBullet->End();
  }

  Ref<BulletVanquishServer> syncBullet;
};

class SpecialSkillVanquishSlideClient final : public SpecialSkillVanquishSlideShared {
 public:
  // A record that comes late must not burst a skill that is over.
  void SetBurst() {
    // If the client has already burst by its own count, SetState does nothing, so the burst's
    // camera and triggers do not start twice.
    if (GetState() != State::Wait) SetState(State::Burst);
  }

 private:
  void OnStateChanged(State state, State previous) override {
    SpecialSkillVanquishSlideShared::OnStateChanged(state, previous);
    // The rest concerns only the player who steers her; without a steering cockpit nothing more
    // happens.
    const Ref<CockpitBattle> cockpit = SteeringCockpit(*owner);
    if (!cockpit || state == State::Wait) return;
    if (state == State::Start) return FaceCameraDirection(*cockpit);
    ShowTransitionCamera(*owner, state == State::Slide ? Slide().slideCamera : Slide().burstCamera);
    if (state == State::Slide && Slide().useInputRotation) cockpit->SetEnableControlArea(true);
  }

  void FaceCameraDirection(const CockpitBattle& cockpit) const {
    if (AccountManager::I()->config.camera.isFollowRotationPlayer) return;
    owner->rigidbody->CorrectRotation(FromEuler({0, cockpit.lookPointEulerAngles.y, 0}));
    // The target yaw has to follow the body, or the next turn would bring her back to the old one.
    owner->localTempKey.targetRotationYaw = cockpit.lookPointEulerAngles.y;
  }
};

class BulletVanquishClient final : public ReplicaBullet<VanquishState> {
  void OnStateChanged(State state, State) override {
    const Ref<PlayerShared> slider = Owner();
    // The owner may be gone or carry another skill; both give null, and the report is dropped. The
    // object's end changes nothing here, because only Burst is passed on.
    auto* skill = slider ? dynamic_cast<SpecialSkillVanquishSlideClient*>(slider->status.gangSkill.Get()) : nullptr;
    if (skill && state == State::Burst) skill->SetBurst();
  }
};

const RegisteredSettings<VanquishSlideData> slideDataClass;
const GangSkillKind<SpecialSkillVanquishSlideServer, SpecialSkillVanquishSlideClient> slideKind(
    GangSkillType::VanquishSlide, "vanquish");
const BulletKind<BulletVanquishClient> vanquishKind(BulletType::Vanquish, PlainBulletClient);

}  // namespace

}  // namespace Qel
