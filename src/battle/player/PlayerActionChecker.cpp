/*
 * Keeps short-lived flags for the moves that nearby gimmicks allow. PlayerShared passes its
 * trigger contacts on to OnGimmickStay and OnGimmickExit, which set or clear a flag, and FrameStep
 * lets the flags run out. The answers depend on which way this object is turned, and
 * PlayerShared::UpdateAction turns it.
 */
#include "battle/player/PlayerActionChecker.h"

#include "battle/attack/ShotRay.h"
#include "battle/player/PlayerShared.h"
#include "battle/stage/StageGimmicks.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

namespace {
const Registered<PlayerActionChecker> registered;
}

void PlayerActionChecker::Fields(FieldVisitor& f) { f("jumpSpace", jumpSpace); }

void PlayerActionChecker::FrameStep() {
  for (Chance* chance : {&getOverShort, &getOverLong, &slidingShort, &slidingLong, &climb, &crouch}) {
    chance->Advance(Time::Delta());
  }
}

bool PlayerActionChecker::IsJump() const {
  const OrientedBox box{object->PointToWorld(jumpSpace.center), jumpSpace.extents, object->Rotation()};
  // Room for one collider is enough, since a single hit already blocks the jump.
  Ref<Collider> found[1];
  return Physics::OverlapBox(box, {GroundLayers, *object}, found).empty();
}

PlayerActionChecker::Chance& PlayerActionChecker::ChanceOf(const StageGimmickBase& gimmick) {
  using enum StageGimmickBase::Kind;
  switch (gimmick.kind) {
    case Climb: return climb;
    case GetOverLong: return getOverLong;
    case GetOverShort: return getOverShort;
    case SlidingLong: return slidingLong;
    case SlidingShort: return slidingShort;
    case Crouch: break;
  }
  return crouch;
}

void PlayerActionChecker::OnGimmickStay(const StageGimmickBase& gimmick, const PlayerShared& player) {
  if (gimmick.kind == StageGimmickBase::Kind::Crouch) return crouch.Set(true);
  // This relies on the order of PlayerStateId. Outside that range the flags aren't touched and
  // simply run out.
  if (player.GetState() < PlayerStateId::Idle || player.GetState() > PlayerStateId::Dash) return;

  const std::optional<Vec3> normal = gimmick.ApproachedWallNormal(*player.colliderActor, object->Forward());
  // Turning away from the wall clears the flag at once, without its hold time.
  ChanceOf(gimmick).Set(normal.has_value());
  if (normal) wallNormal = *normal;
}

}  // namespace Qel
