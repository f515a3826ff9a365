#include "engine/rig/AimIK.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/rig/PoseEdits.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr int AfterFeet = 1;

const Registered<AimIK> registered;
const FramePass pass(FrameStage::InverseKinematics, "Aim", [] { ForEachEnabled<AimIK>(&AimIK::Solve); }, AfterFeet);

// The turn about `pivot` after which the ray passes through `goal`. The ray's origin moves with the turn, so this is
// the turn that brings that point of the ray to the goal which is as far from the pivot.
Quat TurnToHit(const Vec3& pivot, const Ray& ray, const Vec3& goal) {
  const Vec3 offset = ray.origin - pivot;
  const float ahead = glm::dot(offset, ray.direction);
  const float missSquared = SquaredLength(offset) - ahead * ahead;
  const float along = std::sqrt(std::max(0.0f, SquaredLength(goal - pivot) - missSquared)) - ahead;
  return FromToRotation(ray.At(std::max(along, 0.0f)) - pivot, goal - pivot);
}

}  // namespace

void AimIK::Fields(FieldVisitor& f) {
  IKSolver::Fields(f);
  f("target", target);
  f("aimer", aimer);
  f("chain", chain);
  f("maxDegrees", maxDegrees);
}

void AimIK::Solve() {
  if (!(weight > 0) || !target || !aimer) return;
  Ray ray{aimer->Position(), aimer->Forward()};
  const Vec3 way = target->Position() - ray.origin;
  Vec3 goal = target->Position();
  if (const float degrees = Angle(ray.direction, way); weight < 1 || degrees > maxDegrees) {
    const Vec3 direction = LimitedToCone(way, ray.direction, std::min(degrees, maxDegrees) * Clamp01(weight));
    goal = ray.origin + Normalized(direction) * glm::length(way);
  }
  for (const auto& [bone, share] : chain) {
    if (!bone) continue;
    const Vec3 pivot = bone->Position();
    const Quat turn = Lerp(Quat(), TurnToHit(pivot, ray, goal), share);
    PoseEdits::I()->Turn(*bone, turn);
    ray = {pivot + turn * (ray.origin - pivot), turn * ray.direction};
  }
}

}  // namespace Qel
