/*
 * Carries out a melee strike when the clip's event comes. The server puts an attack volume at the
 * event's point, while a client only reports the attack to its owner. CanReach tells beforehand
 * whether a target lies within the strike, and UpdateAimIntel lets the player break off into
 * aiming once the strike is cancelable.
 */
#include "battle/weapons/MeleeAttack.h"

#include "actor/events/TimelineEventHandler.h"
#include "battle/attack/AttackServer.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerState.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {

namespace {

class WeaponMeleeAttackServer final : public WeaponMeleeAttackShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent& event) override {
    const MeleeAttackData& data = MeleeData();
    const Vec3 point = owner->timelineEventHandler->GetEventWorldPosition(event).position;
    AttackParam attack = MakeAttack(data.hit);
    attack.range = data.radius;
    attack.hitSpot = HitSpot::DoNotCheck;

    const Ref<AttackServer> volume = TakeVolume(point, owner->GetOwnerRotation(), std::move(attack));
    if (data.shape == AttackShape::Fan) {
      // The fan starts half its height below the event's point, which so lies in the middle: a
      // point at height 1.2 and a fan 2 high give a base at 0.2. A fan reaches as far as its
      // radius; only the other shapes use Range().
      volume->SetShapeFan(point - Axis::Up * (data.fanHeight / 2), data.fanHeight, data.radius, data.fanAngle);
    } else {
      volume->SetShape(data.shape, point, owner->GetOwnerRotation(), Range(), data.radius);
    }
    volume->hitInterval = data.hitInterval;
    volume->SetDuration(data.duration);
    owner->onAttack();
  }
};

class WeaponMeleeAttackClient final : public WeaponMeleeAttackShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override { owner->onAttack(); }
};

using MeleeKind = WeaponKind<WeaponMeleeAttackServer, WeaponMeleeAttackClient>;
// All characters' strikes share both classes, and the record named in each row makes the
// difference.
const MeleeKind meleeKinds[] = {
    {WeaponType::Ch_001_MeleeAttack, "ch_001_MeleeAttack"}, {WeaponType::Ch_002_MeleeAttack, "ch_002_MeleeAttack"},
    {WeaponType::Ch_005_MeleeAttack, "ch_005_MeleeAttack"}, {WeaponType::Ch_006_MeleeAttack, "ch_006_MeleeAttack"},
    {WeaponType::Ch_007_MeleeAttack, "ch_007_MeleeAttack"}, {WeaponType::Ch_008_MeleeAttack, "ch_008_MeleeAttack"},
    {WeaponType::Ch_009_MeleeAttack, "ch_009_MeleeAttack"}, {WeaponType::Ch_010_MeleeAttack, "ch_010_MeleeAttack"},
    {WeaponType::Ch_501_MeleeAttack, "ch_501_MeleeAttack"}};
const RegisteredSettings<MeleeAttackData> meleeDataClass;

}  // namespace

void MeleeAttackData::Fields(FieldVisitor& f) {
  WeaponData::Fields(f);
  f("shape", shape);
  f("range", range);
  f("radius", radius);
  f("fanAngle", fanAngle);
  f("fanHeight", fanHeight);
  f("hitInterval", hitInterval);
  f("duration", duration);
  hit.Fields(f);
}

bool WeaponMeleeAttackShared::CanReach(const AimTarget& target) const {
  // The direction is flattened, so a target on higher or lower ground isn't refused for its angle.
  // The distance below still counts the height.
  const Vec3 way = ProjectOnPlane(target.GetOwnerPosition() - owner->GetOwnerPosition(), Axis::Up);
  const float opening = MeleeData().fanAngle;
  // The opening spreads evenly to both sides: with 90 degrees, a target 40 degrees off the front
  // is in reach and one 50 degrees off is not. An opening of 0 or less means that the direction
  // doesn't matter.
  return glm::distance(target.CenterPosition(), owner->CenterPosition()) <= Range() &&
         (opening <= 0 || Angle(owner->GetOwnerRotation() * Axis::Forward, way) <= opening / 2);
}

void WeaponMeleeAttackShared::OnChangedPlayerState(PlayerStateId state, PlayerStateId) {
  // Each strike starts locked, whatever the one before it left behind.
  if (state == PlayerStateId::MeleeAttack) cancelable = false;
}

void WeaponMeleeAttackShared::UpdateAimIntel(KeyInput& key, float) {
  constexpr float ShortestStrike = 0.5f;
  // Both conditions must hold: a strike that is already cancelable still runs for more than half a
  // second before aiming can replace it.
  if (!cancelable || owner->CurrentState()->actionTimer <= ShortestStrike) return;
  if (key.boolAiming && owner->CanAttack() && owner->CanAim()) owner->SetState(PlayerStateId::Aim);
}

}  // namespace Qel
