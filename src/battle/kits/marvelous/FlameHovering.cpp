// Marvelous Hot's gang action: he hovers on a jet of flame, and steers a ring of fire over the ground below. It ends
// when his stamina or its time is used up, or when he presses the button again.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/LastingEffect.h"
#include "battle/kits/common/ReplicaBullet.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/kits/marvelous/BurnData.h"
#include "battle/player/states/PlayerState.h"
#include "battle/settings/BattleParamSettings.h"
#include "engine/assets/Settings.h"
#include "engine/physics/Rigidbody.h"
#include "render/indicators/FxFieldArea.h"
#include "shell/settings/AccountManager.h"

namespace Qel {

namespace {

// Keeps the owner in the air near a set height while attacks strike the ground below him. The
// weapon's fire state overrides movement and rotation, drains stamina, and on the server makes a
// new attack volume at each interval; a rider on the owner makes these attacks burn. A separate
// flame object follows the ground point under him for show. The hover ends when stamina, time or
// the isOver flag says so, and the client's flag is set by the end of its flame.
struct FlameHoveringData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("staminaWaste", staminaWaste);
    f("maxJumpTime", maxJumpTime);
    f("jumpHeight", jumpHeight);
    f("jumpVelocity", jumpVelocity);
    f("fallVelocity", fallVelocity);
    f("moveSpeed", moveSpeed);
    f("flameRadius", flameRadius);
    f("flameHeight", flameHeight);
    f("attackInterval", attackInterval);
    f("attackDuration", attackDuration);
    hit.Fields(f);
    burn.Fields(f);
  }

  // The vertical speed at this height above the ground.
  float ClimbAt(float height, float fixedDelta) const {
    // With a jumpHeight of 4 he climbs at three times the speed below 2 and at the plain speed up
    // to 4. From there to 4.5 he gets half of fallVelocity, and above that all of it, so he
    // settles around 4. The value is added as it is, so fallVelocity has to be negative to bring
    // him down.
    if (height < jumpHeight) return jumpVelocity * fixedDelta * (height < jumpHeight / 2 ? 3.0f : 1.0f);
    return fallVelocity * fixedDelta * (height > jumpHeight + 0.5f ? 1.0f : 0.5f);
  }

  float staminaWaste = 0;  // a second
  float maxJumpTime = 0;
  float jumpHeight = 0;
  float jumpVelocity = 0;  // these two give a speed when multiplied by the fixed step
  float fallVelocity = 0;
  float moveSpeed = 0;
  float flameRadius = 0;
  float flameHeight = 0;
  float attackInterval = 0;
  float attackDuration = 0;
  HitData hit;
  BurnData burn;
};

enum class HoverFlameState { Activate, Exit = -1 };

class WeaponFlameHoveringShared : public ChargedAction {
 public:
  const FlameHoveringData& Hover() const { return RecordOf<FlameHoveringData>(*this); }
  float Range() const override { return 2 * Hover().flameRadius; }

  void StartFireState() override {
    chargeLevel.value = 0;
    // The weapon is used again for the next hover, so a flag left from the last one would end it
    // at once.
    isOver = false;
    owner->actor->SetInteger(Actor::hash_int_action_type, 1);
    owner->motion.isLand = false;
  }

  void UpdateFireIntel(KeyInput&, float deltaTime) override {
    PlayerStatus& status = owner->status;
    // Stamina stops at 0, which is also the value that ends the hover in IsSpentAfter.
    status.stamina.SetValue(std::max(0.0f, status.stamina.Value() - Hover().staminaWaste * deltaTime));
    status.autoStaminaRepairStartTime.value = 0;
  }

  bool IsFollowPlayer() const override {
    // Where there is no account manager to ask, following is taken as on.
    return !AccountManager::I() || AccountManager::I()->config.camera.isFollowRotationPlayer;
  }
  bool IsOverrideMove() const override { return true; }
  bool IsOverrideRotation() const override { return true; }

  void UpdateOverrideMove(const KeyInput& key, float deltaTime) override {
    const ActionSettings::Action& action = owner->CurrentActionSetting();
    PlayerMotion& motion = owner->motion;
    // The vertical part is removed here, since the height is steered separately by ClimbAt.
    Vec3 velocity = ProjectOnPlane(motion.moveVelocity, Axis::Up);
    velocity = key.isInputWalk ? velocity + key.worldDirection * (action.accel * deltaTime)
                               : MoveTowards(velocity, Vec3(), action.brake * deltaTime);
    // This caps the speed and keeps the direction: a velocity of 9 with a moveSpeed of 6 becomes
    // 6, while one of 4 stays 4.
    motion.moveVelocity = MoveTowards(Vec3(), velocity, Hover().moveSpeed);
    // Gravity is cleared at each step, so that it can't build up against the vertical speed set
    // below.
    motion.gravity = 0;
    owner->rigidbody->velocity = motion.moveVelocity + Axis::Up * Hover().ClimbAt(motion.groundDistance, deltaTime);
  }

  void UpdateOverrideRotation(const KeyInput& key, float deltaTime) override {
    // Without a direction or any speed there is nothing to turn to, so he keeps facing as he was.
    if (key.worldDirection == Vec3() || owner->motion.MoveSpeed() <= 0) return;
    float yaw = ToEuler(LookRotation(key.worldDirection)).y;
    if (owner->ActorRole() == ActorType::Local && IsFollowPlayer()) {
      owner->motion.isWalkBackward = key.isWalkBackward;
      if (key.isWalkBackward) {
        // Walking backwards, he faces away from his movement: a direction of 180 becomes 360,
        // which is straight ahead. The target yaw in the key is then left untouched.
        yaw += 180;
      } else {
        owner->localTempKey.targetRotationYaw = yaw;
      }
    }
    owner->CurrentState()->TurnTowards(yaw, owner->CurrentActionRotateSpeed() * deltaTime);
  }

  bool isOver = false;  // cancelled, or its flame has ended

 protected:
  bool IsSpentAfter(float seconds) const {
    // Any one of the three is enough. The time is passed in because the client allows itself more
    // than the server.
    return isOver || owner->status.stamina.Value() <= 0 || owner->CurrentState()->actionTimer > seconds;
  }
};

// It only tells the clients where the ring of fire is. The weapon deals the damage.
class BulletFlameHoveringServer final : public ServerBullet<HoverFlameState> {
  void Update(float) override {
    const float duration = RecordOf<FlameHoveringData>(*Owner()->status.gangAction).maxJumpTime;
    // The flame also goes when its owner leaves the state early, for example by cancelling.
    if (time >= duration || Owner()->GetState() != PlayerStateId::GangAction) return End();
    object->SetPosition(Owner()->motion.groundPosition);
  }
};

class WeaponFlameHoveringServer final : public WeaponFlameHoveringShared {
 public:
  void StartFireState() override {
    WeaponFlameHoveringShared::StartFireState();
    const Battle::StatusEffect rider = Hover().burn.MakeRider(*owner);
    // The id is the only handle by which EndFireState can take the rider off again.
    burnSkillId = rider.createId;
    owner->statusEffects.Add(rider);
    SpawnBullet<BulletFlameHoveringServer>(*owner, PlainBulletServer, BulletType::FlameHovering,
                                           {owner->motion.groundPosition, {}});
  }

  void UpdateFireIntel(KeyInput& key, float deltaTime) override {
    constexpr float EarliestCancel = 1;
    WeaponFlameHoveringShared::UpdateFireIntel(key, deltaTime);
    // A press within the first second is ignored, so the one that began the hover can't also
    // cancel it.
    if (key.isInputGangAction && owner->CurrentState()->actionTimer > EarliestCancel) {
      isOver = true;
      for (KeyInput* asked : {&key, &owner->localTempKey}) asked->ClearOrUpdateTriggerAfterSend();
    }
    attackInterval -= deltaTime;
    if (attackInterval > 0) return;
    // The timer is set anew and the overshoot dropped: an interval of 0.5 with steps of 0.2
    // strikes every 0.6 seconds.
    attackInterval = Hover().attackInterval;

    AttackParam attack = MakeAttack(Hover().hit);
    attack.range = 1;
    attack.hitSpot = HitSpot::DoNotCheck;
    const Vec3 ground = owner->motion.groundPosition;
    // Each volume stays where the ground point was when it was made; the ring follows him only
    // through the next one.
    const Ref<AttackServer> volume = TakeVolume(ground, {}, std::move(attack));
    volume->SetShapeCylinder(ground, Hover().flameRadius, Hover().flameHeight);
    volume->SetDuration(Hover().attackDuration);
  }

  bool IsFireEnd() const override { return IsSpentAfter(Hover().maxJumpTime); }
  // This has to match StartFireState, as the rider has no end of its own and would make later
  // attacks burn.
  void EndFireState() override { owner->statusEffects.Remove(burnSkillId); }

 private:
  int32_t burnSkillId = 0;
  float attackInterval = 0;
};

class WeaponFlameHoveringClient final : public WeaponFlameHoveringShared {
 public:
  void StartFireState() override {
    WeaponFlameHoveringShared::StartFireState();
    if (IsVisualClient()) nozzle.Play("Fx/fx_ch_nt_00/fx_nt_ga_nozzle", *owner->object);
  }

  // The time counts too, since the flame's records may never come.
  bool IsFireEnd() const override { return IsSpentAfter(Hover().maxJumpTime + BattleParams().environment.endSyncTime); }

  void EndFireState() override {
    nozzle.Stop();
    // Letting go of the flame keeps one that ends late from stopping the next hover.
    bulletFlame = nullptr;
  }

  Ref<Bullet> bulletFlame;

 private:
  void BeginPreview(FxFieldArea& area) override { area.SetCircle(Hover().flameRadius); }

  LastingEffect nozzle;
};

class BulletFlameHoveringClient final : public ReplicaBullet<HoverFlameState> {
 public:
  void Setup() override {
    weapon = dynamic_cast<WeaponFlameHoveringClient*>(Owner()->status.gangAction.Get());
    // If the owner's action is no longer this weapon, the flame ends at once, and weapon stays
    // null for PlayEnding to check.
    if (!weapon) return End();
    weapon->bulletFlame = this;
    // The template is 10 m in radius.
    const float scale = weapon->Hover().flameRadius / 10;
    // Only the width is scaled: a radius of 5 gives 0.5 across, and the height stays 1.
    object->SetLocalScale({scale, 1, scale});
    PlayLoop("Sound/SE/Actors/ch_009_nt/se_ch009nt_action_fire00_loop");
  }

 private:
  // The record is ignored, since Update takes the position from the owner.
  void ReadRecord(const Packet::BulletSync&) override {}

  // It doesn't wait long for the server once its owner has stopped hovering.
  void Update(float deltaTime) override {
    object->SetPosition(Owner()->motion.groundPosition);
    // The count starts again whenever the owner is hovering, so only an unbroken time outside that
    // state ends the flame.
    exitWaitTime = Owner()->GetState() == PlayerStateId::GangAction ? 0 : exitWaitTime + deltaTime;
    if (exitWaitTime >= BattleParams().environment.endSyncTime) End();
  }

  void PlayEnding() override {
    ReplicaBullet::PlayEnding();
    PlaySeAt("Sound/SE/Actors/ch_009_nt/se_ch009nt_action_fire00_end", object->Position());
    // Only the flame that the weapon now holds may end the hover; one from an earlier hover fails
    // this comparison.
    if (weapon && weapon->bulletFlame.Get() == this) weapon->isOver = true;
  }

  Ref<WeaponFlameHoveringClient> weapon;
  float exitWaitTime = 0;
};

const RegisteredSettings<FlameHoveringData> hoverDataClass;
const WeaponKind<WeaponFlameHoveringServer, WeaponFlameHoveringClient> hoverKind(WeaponType::FlameHovering, "hover",
                                                                                 WeaponKindEntry::Start::Replayed);
const BulletKind<BulletFlameHoveringClient> hoverFlameKind(BulletType::FlameHovering,
                                                           "Bullet/BulletFlameHoveringClient");

}  // namespace

}  // namespace Qel
