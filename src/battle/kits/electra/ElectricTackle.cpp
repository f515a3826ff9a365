/*
 * Turns an aimed distance into a single push and follows it through the phases Move, Tackle and
 * Arrived. The shared class works out the push when firing starts, gives it in UpdateFireAction
 * and waits there until the time is up or the speed is gone. The server class hangs an attack
 * volume on the rush and moves it along at each step of the movement, while the client class
 * chooses the distance and previews the way.
 */
#include "battle/kits/electra/ElectricTackle.h"

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerState.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Rigidbody.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

class WeaponElectricTackleShared : public ChargedAction {
 public:
  float Range() const override { return Tackle().maxDistance; }

  // The full distance holds until UpdateAim or the client's UpdateAimAction chooses another.
  void StartAimState() override {
    ChargedAction::StartAimState();
    targetDistance = Tackle().maxDistance;
  }

  void StartFireState() override {
    // At least 1, because the rush time is divided by it.
    const float brake = std::max(owner->actionSettings->GetActionByState(PlayerStateId::GangAction).brake, 1.0f);
    // A push that a steady brake uses up over a distance d lasts sqrt(2 * d / brake). It is
    // rounded up to whole physics steps: 5 m at a brake of 20 take 0.707 s, which at steps of 0.02
    // s becomes 0.72 s, and the push is then 0.72 * 20 = 14.4 m/s.
    rushTime = Time::FixedDelta() * std::ceil(std::sqrt(2 * targetDistance / brake) / Time::FixedDelta());
    pushSpeed = rushTime * brake;
    // The steering device waits for the server, which hears of the rush a little later.
    elapsedTime = owner->ActorRole() == ActorType::Local ? -0.1f : 0;
    phase = Phase::Move;
    owner->actor->SetInteger(Actor::hash_int_action_type, 1);
  }

  // The time is added last, so a rush that starts at 0 gets its push in the first call. The push
  // and the test for its end are never in the same call, so the speed is first compared with
  // stopSpeed one call later.
  void UpdateFireAction(const KeyInput&, float deltaTime) override {
    if (phase == Phase::Move && elapsedTime >= 0) {
      phase = Phase::Tackle;
      owner->motion.moveVelocity = owner->GetOwnerRotation() * Axis::Forward * pushSpeed;
      OnRushBegins();
      owner->onAttack();
    } else if (phase == Phase::Tackle && (elapsedTime >= rushTime || owner->motion.MoveSpeed() <= Tackle().stopSpeed)) {
      phase = Phase::Arrived;
      owner->actor->SetTrigger(Actor::hash_trg_state_gang_action_end);
    }
    elapsedTime += deltaTime;
  }

  // Until the closing clip is the current one, its normalizedTime cannot be asked for, so
  // IsClipOver decides. In the closing clip, an endMotionRate of 0.8 ends the action after 80% of
  // it.
  bool IsFireEnd() const override {
    if (phase != Phase::Arrived) return false;
    const AnimatorStateInfo clip = owner->actor->GetCurrentAnimatorStateInfo();
    return clip.IsName("gang_action_end") ? clip.normalizedTime >= Tackle().endMotionRate : IsClipOver(rushTime);
  }

  void EndFireState() override { owner->actor->ResetTrigger(Actor::hash_trg_state_gang_action_end); }

  // Each side rushes by itself, in the reported direction.
  bool IsOverrideSync() const override { return true; }
  // Only the rotation is taken over; the reported position is left aside.
  void OverrideSyncPositionAndRotation(const SyncTarget& target) override {
    owner->rigidbody->CorrectRotation(target.rotation);
  }

 protected:
  const ElectricTackleData& Tackle() const { return RecordOf<ElectricTackleData>(*this); }
  virtual void OnRushBegins() {}

  void UpdateAim(KeyInput& key) override {
    // Without the input the last distance stays, so letting go does not change the aim.
    if (key.isInputGangAction) targetDistance = UpdateRange(key, Tackle().minDistance, Tackle().maxDistance);
  }

  float targetDistance = 0;
  float rushTime = 0;

 private:
  enum class Phase { Move, Tackle, Arrived };

  Phase phase = Phase::Arrived;
  float pushSpeed = 0;
  float elapsedTime = 0;  // since the push
};

class WeaponElectricTackleServer final : public WeaponElectricTackleShared {
 public:
  bool IsOverrideMove() const override { return true; }

  void UpdateOverrideMove(const KeyInput& key, float deltaTime) override {
    WeaponElectricTackleShared::UpdateOverrideMove(key, deltaTime);
    // The stride is the way of this step: 14.4 m/s over 0.02 s lengthen the box by about 0.29 m.
    if (volume) PlaceVolume(owner->motion.MoveSpeed() * deltaTime);
  }

  // The volume is ended here as well, in case the action stops before rushTime is over.
  void EndFireState() override {
    WeaponElectricTackleShared::EndFireState();
    volume.End();
  }

 private:
  void OnRushBegins() override {
    AttackParam attack = MakeAttack(Tackle().hit);
    attack.range = 0;
    attack.hitSpot = HitSpot::DoNotCheck;
    volume = TakeVolume(owner->CenterPosition(), owner->GetOwnerRotation(), std::move(attack));
    volume->hitInterval = Tackle().hitInterval;
    volume->SetDuration(rushTime);
    // Gives the volume its shape at once, before the next step of the movement places it again.
    PlaceVolume(0);
  }

  // The box also covers the way of one step, so that nobody slips through between two.
  void PlaceVolume(float stride) {
    const CapsuleCollider& body = *owner->colliderActor;
    const Quat heading = owner->GetOwnerRotation();
    // The box starts one body radius behind the centre and grows ahead. With a radius of 0.5, an
    // attackRange of 1 and a stride of 0.4 it is 2.4 m long and ends 1.9 m ahead of the centre:
    // the body's front, the range and the stride.
    const Vec3 rear = owner->CenterPosition() - heading * Vec3(0, 0, body.Radius());
    const Vec3 size{2 * Tackle().attackRadius, body.Height(), Tackle().attackRange + 2 * body.Radius() + stride};
    volume->object->SetPose(rear, heading);
    volume->SetShapeBox(rear, heading, size, AttackServer::BoxCenter::Ahead);
  }

  HeldVolume volume;
};

class WeaponElectricTackleClient final : public WeaponElectricTackleShared {
 public:
  void UpdateAimAction(const KeyInput& key, float) override {
    if (owner->ActorRole() != ActorType::Client) return;
    targetDistance = ChosenDistance(key, Tackle().minDistance, Tackle().maxDistance);
  }

 private:
  // The preview is as wide as the server's box, twice attackRadius. It begins at the full range
  // and then follows the chosen distance.
  void BeginPreview(FxFieldArea& area) override { area.SetSquare(Range(), 2 * Tackle().attackRadius); }
  void UpdatePreview(FxFieldArea& area) override { area.UpdateSquare(targetDistance, 2 * Tackle().attackRadius); }
};

const RegisteredSettings<ElectricTackleData> tackleDataClass;
const WeaponKind<WeaponElectricTackleServer, WeaponElectricTackleClient> tackleKind(WeaponType::ElectricTackle,
                                                                                    "electricTackle",
                                                                                    WeaponKindEntry::Start::Replayed);

}  // namespace

void ElectricTackleData::Fields(FieldVisitor& f) {
  ChargedActionData::Fields(f);
  f("maxDistance", maxDistance);
  f("minDistance", minDistance);
  f("stopSpeed", stopSpeed);
  f("endMotionRate", endMotionRate);
  f("hitInterval", hitInterval);
  f("attackRange", attackRange);
  f("attackRadius", attackRadius);
  hit.Fields(f);
}

}  // namespace Qel
