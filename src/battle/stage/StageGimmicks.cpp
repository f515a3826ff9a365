/*
 * Works out from which side a player comes at an obstacle, and which way a belt pushes a player.
 * The gimmick classes share one test, which weighs the trigger's forward axis against the player's
 * heading and takes the wall's normal from the CollisionChecker. They differ in it only by `kind`.
 */
#include "battle/stage/StageGimmicks.h"

#include "battle/stage/CollisionChecker.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Collider.h"

namespace Qel {
namespace {

const Registered<StageGimmickClimb, StageGimmickCrouch, StageGimmickGetOverLong, StageGimmickGetOverShort,
                 StageGimmickSlidingLong, StageGimmickSlidingShort, StageInvisibleWall, BeltConveyor>
    registered;

constexpr float FlattestApproach = 45;
constexpr float WidestNormalAngle = 80;

}  // namespace

void StageGimmickBase::Fields(FieldVisitor& f) { f("collision", collision); }

std::optional<Vec3> StageGimmickBase::ApproachedWallNormal(const Collider& other, const Vec3& playerDirection) const {
  const SceneObject& volume = *collision->object;
  const Vec3 forward = volume.Forward();
  const bool isFlipped = Angle(forward, playerDirection) > 90;
  const Vec3 across = isFlipped ? -forward : forward;
  // Measured along the heading, so from either side a positive value means that the trigger's
  // centre still lies ahead.
  const bool isBeforeIt = glm::dot(volume.Position() - other.object->Position(), across) > 0;
  if (!isBeforeIt || Angle(across, playerDirection) >= FlattestApproach) return {};

  Vec3 normal = collision->GetWallNormal(other);
  // A normal nearly square to the axis belongs to a side face, so the axis replaces it.
  if (Angle(normal, forward) > WidestNormalAngle) normal = forward;
  if (!isFlipped) normal = -normal;
  const bool isShort = kind == Kind::GetOverShort || kind == Kind::SlidingShort;
  // The limits above still allow a normal tilted 70 degrees one way and a heading 40 degrees the
  // other, which leaves 70 degrees between them; the short kinds refuse that.
  if (isShort && Angle(playerDirection, normal) <= 90) return {};
  return normal;
}

void BeltConveyor::Fields(FieldVisitor& f) {
  f("collider", collider);
  f("force", force);
}

void BeltConveyor::OnCreate() {
  if (!collider) collider = object->Get<Collider>();
}

Vec3 BeltConveyor::PushAt(const Vec3& playerPosition) const {
  const Vec3 away = Normalized(ProjectOnPlane(playerPosition - object->Position(), Axis::Up));
  // Straight above the centre no direction is left, so the push goes along the world's forward
  // axis. Its strength doesn't depend on the distance.
  return (away == Vec3() ? Axis::Forward : away) * force;
}

}  // namespace Qel
