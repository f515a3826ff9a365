/*
 * Lets bones swing behind their animation by simulating a moving tip at the first child of each.
 * The frame pass calls SpringManager::Simulate, which gathers the wind and the manager's own
 * movement and passes them to its bones; each divides the frame into steps, and Step applies
 * forces, angle limits, collisions and the bone's length in that order. The tip outlasts the
 * frame, but the turn made from it goes through PoseEdits and is undone before the next animation.
 * FindBones gathers the bones that are simulated and resets their tips.
 */
#include "engine/rig/SpringBone.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/rig/IKSolver.h"
#include "engine/rig/PoseEdits.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr int MostStepsInAFrame = 4;
constexpr float TeleportMetres = 3;

const Registered<SpringBone, SpringManager, SpringBonePivot, SpringWind> registered;
const FramePass pass(FrameStage::SecondaryMotion, "Spring bones", [] {
  ForEachEnabled<SpringManager>([](SpringManager& manager) {
    if (manager.automaticUpdates) manager.Simulate();
  });
});

Vec3 LimitedAbout(const Vec3& axis, const AngleLimits& limits, const Vec3& direction, const Vec3& posed) {
  if (!limits.active) return direction;
  // The angle is measured from the animated direction, about `axis`. With limits of -20 and 30, a
  // direction at 50 degrees is turned back by 20.
  const float degrees = SignedAngle(ProjectOnPlane(posed, axis), ProjectOnPlane(direction, axis), axis);
  return AngleAxis(std::min(std::max(degrees, limits.min), limits.max) - degrees, axis) * direction;
}

}  // namespace

void AngleLimits::Fields(FieldVisitor& f) {
  f("active", active);
  f("min", min);
  f("max", max);
}

void SpringBoneSettings::Fields(FieldVisitor& f) {
  f("stiffness", stiffness);
  f("drag", drag);
  f("springForce", springForce);
  f("windInfluence", windInfluence);
  f("maxDegrees", maxDegrees);
  f("yAngleLimits", yAngleLimits);
  f("zAngleLimits", zAngleLimits);
  f("angularStiffness", angularStiffness);
  f("radius", radius);
}

void SpringWind::Fields(FieldVisitor& f) { f("acceleration", acceleration); }

void SpringBone::Fields(FieldVisitor& f) {
  SpringBoneSettings::Fields(f);
  f("pivotNode", pivotNode);
  f("colliders", colliders);
  f("lengthLimitTargets", lengthLimitTargets);
}

void SpringBone::Start(const Vec3& root, const Vec3& posed) {
  tip = root + posed;
  velocity = {};
  lastRoot = root;
  lastPosed = posed;
  lengthLimits.clear();
  for (const Ref<SceneObject>& target : lengthLimitTargets) {
    // The distance at the start becomes the greatest one allowed later. The 0 for an empty target
    // keeps the two lists index for index.
    lengthLimits.push_back(target ? glm::distance(target->Position(), *tip) : 0);
  }
}

void SpringBone::Simulate(const SpringManager& manager, float seconds, const Vec3& carry) {
  const Ref<SceneObject> child = object->Child(0);
  if (!child) return;
  const Vec3 root = object->Position();
  const Vec3 posed = child->Position() - root;
  // There is no tip at first or after a reset. A value that is no longer finite also starts
  // afresh, or it would spread through all later frames.
  if (tip && IsFinite(*tip + velocity)) {
    *tip += carry;
    lastRoot += carry;
  } else {
    Start(root, posed);
  }
  // At a rate of 60, a frame of 1/30 second takes 2 steps, and one of 0.2 wants 12 but gets 4,
  // which are then longer. The clamp precedes the cast, so a huge value can't overflow the
  // integer. With no time there are no steps, and the tip stays as it was carried.
  const float wanted = std::round(seconds * static_cast<float>(manager.simulationFrameRate));
  const int steps = seconds > 0 ? static_cast<int>(std::clamp<float>(wanted, 1, MostStepsInAFrame)) : 0;
  // The bone moves in as many steps as its tip. If it jumped in the first, a long frame would throw the tip about.
  for (int step = 1; step <= steps; ++step) {
    const float way = static_cast<float>(step) / static_cast<float>(steps);
    Step(manager, Lerp(lastRoot, root, way), Lerp(lastPosed, posed, way), seconds / static_cast<float>(steps));
  }
  lastRoot = root;
  lastPosed = posed;
  // A ratio of 0 keeps the animated pose and 1 follows the tip fully. The turn moves the bones
  // below as well, so those later in the manager's list start from the new root.
  PoseEdits::I()->Turn(*object, Lerp(Quat(), FromToRotation(posed, *tip - root), manager.dynamicRatio));
}

// The spring is integrated implicitly, so that no stiffness and no long frame can blow it up.
void SpringBone::Step(const SpringManager& manager, const Vec3& root, const Vec3& posed, float seconds) {
  const bool isLimited = manager.enableAngleLimits && (yAngleLimits.active || zAngleLimits.active);
  const float pull = stiffness + (isLimited ? angularStiffness : 0);
  const Vec3 acceleration = (root + posed - *tip) * pull + manager.gravity + springForce + manager.wind * windInfluence;
  // The divisor grows with the pull and bounds the movement. For a pull of 10000, no drag, a step
  // of 0.1 and a tip at rest 1 away, the speed is 1000 / 101 = 9.9, which covers 0.99 of the gap
  // and doesn't overshoot.
  velocity = (velocity + acceleration * seconds) / (1 + (drag + pull * seconds) * seconds);

  const float length = glm::length(posed);
  Vec3 direction = *tip + velocity * seconds - root;
  if (manager.enableAngleLimits) direction = Limited(direction, posed);
  const Vec3 free = root + Normalized(direction) * length;
  const Vec3 held = Collided(manager, free);
  // Collisions can change the distance from the root, so the length is restored after them and has
  // the last word.
  const Vec3 next = root + Normalized(held - root) * length;
  // Taken from the way really made, so speed that the limits or the length have absorbed doesn't
  // build up. Friction applies only if Collided has changed the point.
  velocity = (next - *tip) / seconds * (held == free ? 1 : 1 - manager.friction);
  // Bounce adds speed in the direction in which the contact has displaced the tip.
  velocity += (next - free) / seconds * (held == free ? 0 : manager.bounce);
  tip = next;
}

Vec3 SpringBone::Limited(Vec3 direction, const Vec3& posed) const {
  const SceneObject& pivot = pivotNode ? *pivotNode : *object;
  // The order matters, as each limit works on the result of the one before; the cone comes last
  // and so bounds the final direction.
  direction = LimitedAbout(pivot.Up(), yAngleLimits, direction, posed);
  direction = LimitedAbout(pivot.Forward(), zAngleLimits, direction, posed);
  return LimitedToCone(direction, posed, maxDegrees);
}

Vec3 SpringBone::Collided(const SpringManager& manager, Vec3 point) const {
  // The smaller size counts because the targets may have changed since Start measured their
  // distances.
  const size_t limits = manager.enableLengthLimits ? std::min(lengthLimits.size(), lengthLimitTargets.size()) : 0;
  for (size_t i = 0; i < limits; ++i) {
    // Moves from the target towards the point, by no more than the limit: with a limit of 0.3, a
    // point 0.5 away ends at 0.3, and a nearer one stays.
    if (lengthLimitTargets[i]) point = MoveTowards(lengthLimitTargets[i]->Position(), point, lengthLimits[i]);
  }
  for (const Ref<SpringCollider>& collider : colliders) {
    if (manager.enableCollision && collider && collider->IsActiveAndEnabled()) point = collider->PushOut(point, radius);
  }
  if (manager.collideWithGround) point.y = std::max(point.y, manager.groundHeight + radius);
  return point;
}

void SpringManagerSettings::Fields(FieldVisitor& f) {
  f("automaticUpdates", automaticUpdates);
  f("isPaused", isPaused);
  f("simulationFrameRate", simulationFrameRate);
  f("useLocalSpace", useLocalSpace);
  f("dynamicRatio", dynamicRatio);
  f("gravity", gravity);
  f("bounce", bounce);
  f("friction", friction);
  f("enableAngleLimits", enableAngleLimits);
  f("enableCollision", enableCollision);
  f("enableLengthLimits", enableLengthLimits);
  f("collideWithGround", collideWithGround);
  f("groundHeight", groundHeight);
}

void SpringManager::Fields(FieldVisitor& f) {
  SpringManagerSettings::Fields(f);
  f("rootTransform", rootTransform);
  f("bones", bones);
}

std::vector<Ref<SpringBone>> SpringManager::OwnBones() const {
  if (!bones.empty()) return bones;
  std::vector<Ref<SpringBone>> found = object->GetAllInChildren<SpringBone>(Inactive::Include);
  std::erase_if(found, [this](const Ref<SpringBone>& bone) {
    // A bone whose manager is another one, such as one nested below this, is left to that one and
    // isn't simulated twice. An explicit list skips this search.
    return bone->object->GetInParents<SpringManager>(Inactive::Include).Get() != this;
  });
  return found;
}

void SpringManager::FindBones() {
  simulated = OwnBones();
  ResetTips();
}

void SpringManager::ResetTips() {
  for (const Ref<SpringBone>& bone : simulated) {
    // The next Simulate then starts the bone from its animated pose, at rest.
    if (bone) bone->tip.reset();
  }
}

void SpringManager::Simulate() {
  wind = {};
  ForEachEnabled<SpringWind>([this](const SpringWind& source) { wind += source.acceleration; });
  const Vec3 position = (rootTransform ? rootTransform : object)->Position();
  const Vec3 moved = position - std::exchange(lastPosition, position);
  // Carried tips move along with the manager and don't lag behind it. A jump of 5 metres in one
  // frame therefore doesn't whip the bones about, while an ordinary step of 0.1 leaves the tips
  // behind and makes them swing.
  const bool carries = useLocalSpace || isPaused || glm::length(moved) > TeleportMetres;
  for (const Ref<SpringBone>& bone : simulated) {
    // While paused, the bones still get this call with no time, since their turns were undone
    // before the animation and must be made again.
    if (bone && bone->IsActiveAndEnabled())
      bone->Simulate(*this, isPaused ? 0 : Time::Delta(), carries ? moved : Vec3());
  }
}

}  // namespace Qel
