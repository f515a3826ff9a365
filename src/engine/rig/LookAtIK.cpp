/*
 * Turns the spine and then the head towards a target. Solve finds one whole turn for the head,
 * limits and fades it, spreads a part of it over the spine, and lets the head make up the rest.
 */
#include "engine/rig/LookAtIK.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/rig/PoseEdits.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

constexpr int AfterAim = 2;
constexpr float LetsGoFromDegrees = 130;

const Registered<LookAtIK> registered;
const FramePass pass(
    FrameStage::InverseKinematics, "Look", [] { ForEachEnabled<LookAtIK>(&LookAtIK::Solve); }, AfterAim);

// First about the body's upright axis, then up or down, so that the head stays level.
Quat LevelTurn(const Vec3& from, const Vec3& to, const Vec3& up) {
  return LookRotation(to, up) * glm::conjugate(LookRotation(from, up));
}

}  // namespace

void LookAtIK::Fields(FieldVisitor& f) {
  IKSolver::Fields(f);
  f("target", target);
  f("spine", spine);
  f("head", head);
  f("bodyWeight", bodyWeight);
  f("headWeight", headWeight);
  f("maxDegrees", maxDegrees);
}

void LookAtIK::Solve() {
  if (!(weight > 0) || !target || !head) return;
  const Vec3 animated = head->Forward();
  const Vec3 way = target->Position() - head->Position();
  if (SquaredLength(way) == 0) return;
  // The hold fades from 1 at 130 degrees to 0 straight behind; at 155 it is 0.5.
  const float hold = Clamp01(weight) * InverseLerp(180, LetsGoFromDegrees, Angle(animated, way));
  const Quat whole = Slerp(Quat(), LevelTurn(animated, LimitedToCone(way, animated, maxDegrees), object->Up()), hold);
  // Fixed before the spine turns, since those turns carry the head along and would otherwise be
  // counted twice.
  const Quat headAtGoal = whole * head->Rotation();

  PoseEdits& edits = *PoseEdits::I();
  if (bodyWeight > 0 && !spine.empty()) {
    // With a body weight of 0.3 and three bones, each makes a tenth of the turn.
    const Quat each = Lerp(Quat(), whole, bodyWeight / static_cast<float>(spine.size()));
    for (const Ref<SceneObject>& bone : spine) {
      if (bone) edits.Turn(*bone, each);
    }
  }
  edits.SetRotation(*head, Lerp(head->Rotation(), headAtGoal, headWeight));
}

}  // namespace Qel
