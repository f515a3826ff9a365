/*
 * Keeps one angle for the model, which either time or a finger changes, and passes it on as the
 * model's pose.
 */
#include "home/collection/ModelTurntable.h"

#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "home/stage/ModelView.h"

namespace Qel {
namespace {

const Registered<ModelTurntable> registered;

constexpr float DegreesPerSecond = 30;
constexpr float DegreesPerScreen = 540;  // for a drag from edge to edge

}  // namespace

void ModelTurntable::Fields(FieldVisitor& f) { f("model", model); }

void ModelTurntable::FrameStep() {
  if (isTurning) TurnTo(angle + DegreesPerSecond * Time::Delta());
}

void ModelTurntable::OnDrag(const PointerEvent& event) {
  const Vec2Int screen = Screen::I()->Size();
  // Measured by the shorter side, so that the feel is the same in portrait and landscape: at 1080
  // by 1920, a delta of 108 turns by -54 degrees.
  TurnTo(angle - event.delta.x / float(std::min(screen.x, screen.y)) * DegreesPerScreen);
}

void ModelTurntable::Reset(bool turnsByItself) {
  isTurning = turnsByItself;
  TurnTo(0);
}

void ModelTurntable::TurnTo(float newAngle) {
  // Stays within -180 to 180, so that long turning costs no precision: 190 becomes -170.
  angle = std::remainder(newAngle, 360.0f);
  model->SetPose({.rotationY = angle});
}

}  // namespace Qel
