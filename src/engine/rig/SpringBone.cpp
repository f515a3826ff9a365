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

const Registered<SpringBone, SpringManager> registered;
const FramePass pass(FrameStage::SecondaryMotion, "Spring bones",
                     [] { ForEachEnabled<SpringManager>(&SpringManager::Simulate); });

}  // namespace

void SpringBone::Fields(FieldVisitor& f) {
  f("stiffness", stiffness);
  f("drag", drag);
  f("springForce", springForce);
  f("maxDegrees", maxDegrees);
  f("radius", radius);
  f("colliders", colliders);
  f("lengthLimitTargets", lengthLimitTargets);
}

void SpringBone::Start(const Vec3& posedTip) {
  tip = posedTip;
  velocity = {};
  lengthLimits.clear();
  for (const Ref<SceneObject>& target : lengthLimitTargets) {
    lengthLimits.push_back(target ? glm::distance(target->Position(), posedTip) : 0);
  }
}

void SpringBone::Simulate(const SpringManager& manager, float seconds, const Vec3& carry) {
  const Ref<SceneObject> child = object->Child(0);
  if (!child) return;
  const Vec3 root = object->Position();
  const Vec3 posed = child->Position() - root;
  if (tip && IsFinite(*tip + velocity)) {
    *tip += carry;
  } else {
    Start(root + posed);
  }
  const float wanted = std::round(seconds * static_cast<float>(manager.simulationFrameRate));
  const int steps = seconds > 0 ? static_cast<int>(std::clamp<float>(wanted, 1, MostStepsInAFrame)) : 0;
  for (int step = 0; step < steps; ++step) Step(manager, root, posed, seconds / static_cast<float>(steps));
  PoseEdits::I()->Turn(*object, Lerp(Quat(), FromToRotation(posed, *tip - root), manager.dynamicRatio));
}

// The spring is integrated implicitly, so that no stiffness and no long frame can blow it up.
void SpringBone::Step(const SpringManager& manager, const Vec3& root, const Vec3& posed, float seconds) {
  const Vec3 acceleration = (root + posed - *tip) * stiffness + manager.gravity + springForce;
  velocity = (velocity + acceleration * seconds) / (1 + (drag + stiffness * seconds) * seconds);

  const float length = glm::length(posed);
  Vec3 direction = *tip + velocity * seconds - root;
  if (manager.enableAngleLimits) direction = LimitedToCone(direction, posed, maxDegrees);
  const Vec3 free = root + Normalized(direction) * length;
  const Vec3 held = Collided(manager, free);
  const Vec3 next = root + Normalized(held - root) * length;
  velocity = (next - *tip) / seconds * (held == free ? 1 : 1 - manager.friction);
  tip = next;
}

Vec3 SpringBone::Collided(const SpringManager& manager, Vec3 point) const {
  const size_t limits = manager.enableLengthLimits ? std::min(lengthLimits.size(), lengthLimitTargets.size()) : 0;
  for (size_t i = 0; i < limits; ++i) {
    if (lengthLimitTargets[i]) point = MoveTowards(lengthLimitTargets[i]->Position(), point, lengthLimits[i]);
  }
  for (const Ref<SpringCollider>& collider : colliders) {
    if (manager.enableCollision && collider && collider->IsActiveAndEnabled()) point = collider->PushOut(point, radius);
  }
  if (manager.collideWithGround) point.y = std::max(point.y, manager.groundHeight + radius);
  return point;
}

void SpringManager::Fields(FieldVisitor& f) {
  f("isPaused", isPaused);
  f("simulationFrameRate", simulationFrameRate);
  f("useLocalSpace", useLocalSpace);
  f("dynamicRatio", dynamicRatio);
  f("gravity", gravity);
  f("friction", friction);
  f("enableAngleLimits", enableAngleLimits);
  f("enableCollision", enableCollision);
  f("enableLengthLimits", enableLengthLimits);
  f("collideWithGround", collideWithGround);
  f("groundHeight", groundHeight);
}

void SpringManager::FindBones() {
  bones = object->GetAllInChildren<SpringBone>(Inactive::Include);
  std::erase_if(bones, [this](const Ref<SpringBone>& bone) {
    return bone->object->GetInParents<SpringManager>(Inactive::Include) != this;
  });
  ResetTips();
}

void SpringManager::ResetTips() {
  for (const Ref<SpringBone>& bone : bones) {
    if (bone) bone->tip.reset();
  }
}

void SpringManager::Simulate() {
  const Vec3 moved = object->Position() - std::exchange(lastPosition, object->Position());
  const bool carries = useLocalSpace || isPaused || glm::length(moved) > TeleportMetres;
  for (const Ref<SpringBone>& bone : bones) {
    if (bone && bone->IsActiveAndEnabled())
      bone->Simulate(*this, isPaused ? 0 : Time::Delta(), carries ? moved : Vec3());
  }
}

}  // namespace Qel
