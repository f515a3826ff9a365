/*
 * Fits animated feet to uneven ground with one ray cast per foot and frame. Solve goes over the
 * feet three times: Feel measures and smooths the ground, Aim makes a goal from it, and Place
 * bends the leg once the hips have moved. The smoothed values live in `footings`, index for index
 * with `feet`, from one frame to the next.
 */
#include "engine/rig/FootIK.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/physics/Physics.h"
#include "engine/rig/PoseEdits.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr float Unnoticeable = 0.001f;  // metres, and the same for the sine of a tilt

const Registered<FootIK> registered;
const FramePass pass(FrameStage::InverseKinematics, "Feet", [] { ForEachEnabled<FootIK>(&FootIK::Solve); });

}  // namespace

void FootIK::Fields(FieldVisitor& f) {
  IKSolver::Fields(f);
  f("hips", hips);
  f("feet", feet);
  f("ground", ground);
  f("maxStep", maxStep);
  f("maxTiltDegrees", maxTiltDegrees);
  f("followSeconds", followSeconds);
}

void FootIK::Solve() {
  if (!(weight > 0) || !hips) return;
  footings.resize(feet.size());
  // Starting from 0 means that the hips sink but never rise: heights of 0.2 and -0.1 give -0.1,
  // while 0.2 and 0.3 give 0.
  float lowest = 0;
  bool isLevel = true;
  for (size_t i = 0; i < feet.size(); ++i) {
    if (!feet[i]) continue;
    Footing& footing = footings[i];
    Feel(*feet[i], footing);
    lowest = std::min(lowest, footing.height);
    isLevel &= std::abs(footing.height) < Unnoticeable && glm::distance(footing.normal, Axis::Up) < Unnoticeable;
  }
  if (isLevel) return;

  // All goals are taken from the animated pose, before the hips move.
  for (size_t i = 0; i < feet.size(); ++i) {
    if (feet[i]) Aim(*feet[i], footings[i]);
  }
  PoseEdits::I()->Move(*hips, Axis::Up * (lowest * Clamp01(weight)));
  for (size_t i = 0; i < feet.size(); ++i) {
    if (feet[i]) Place(*feet[i], footings[i]);
  }
}

void FootIK::Feel(const SceneObject& foot, Footing& footing) const {
  const float level = object->Position().y;
  // The ray spans one step to either side of the level: with 0.4 it runs from 0.4 above to 0.4
  // below.
  const Ray down{{foot.Position().x, level + maxStep, foot.Position().z}, -Axis::Up};
  const RaycastHit hit = Physics::Raycast(down, 2 * maxStep, {ground, *object, Triggers::None});
  // Exponential smoothing keeps the pace independent of the frame rate. With 0.04 seconds, a frame
  // of 0.02 covers 39% of the gap, and two of them cover the same 63% as one frame of 0.04.
  const float share = followSeconds > 0 ? 1 - std::exp(-Time::Delta() / followSeconds) : 1;
  footing.height = Lerp(footing.height, hit ? hit.point.y - level : 0, share);
  footing.normal = Lerp(footing.normal, hit ? hit.normal : Axis::Up, share);
}

void FootIK::Aim(const SceneObject& foot, Footing& footing) const {
  const Vec3 normal = LimitedToCone(footing.normal, Axis::Up, maxTiltDegrees);
  footing.goal = foot.Position() + Axis::Up * (footing.height * Clamp01(weight));
  footing.rotation = Lerp(Quat(), FromToRotation(Axis::Up, normal), weight) * foot.Rotation();
}

void FootIK::Place(SceneObject& foot, const Footing& footing) const {
  SceneObject* shin = foot.Parent().Get();
  SceneObject* thigh = Reach(shin, &SceneObject::Parent);
  if (!thigh) return;
  SolveTwoBones(*thigh, *shin, foot, footing.goal, object->Forward());
  // This comes last because bending the leg has turned the foot along with the shin.
  PoseEdits::I()->SetRotation(foot, footing.rotation);
}

}  // namespace Qel
