/*
 * Turns touches and the wheel into changes to the poster's stickers and model. The canvas holds
 * the pressed sticker from the first finger down until a finger lifts: one finger moves it, two
 * resize it. The model controller takes drags only while no sticker is held, and its mode decides
 * what they change.
 */
#include "home/poster/PosterGestures.h"

#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "home/poster/GangProfileStamp.h"
#include "home/stage/ModelView.h"

namespace Qel {
namespace {

const Registered<StampCanvas, GangProfileModelController> registered;

}  // namespace

// The topmost.
Ref<GangProfileStamp> StampCanvas::StampAt(Vec2 screenPoint) const {
  Ref<GangProfileStamp> found;
  for (const Ref<GangProfileStamp>& stamp : object->GetAllInChildren<GangProfileStamp>()) {
    // No early exit: a later sticker lies above the earlier ones, so the last match wins.
    if (stamp->Covers(screenPoint)) found = stamp;
  }
  return found;
}

void StampCanvas::OnPointerDown(const PointerEvent& press) {
  if (fingers.empty()) {
    onPressed();
    selected = StampAt(press.position);
  }
  // A second finger joins the held sticker wherever it lands; a third is ignored.
  if (!selected || fingers.size() == 2) return;
  selected->SetSelected(true);
  onSelected();
  const Vec2 point = ToPoster(press.position);
  fingers.push_back({press.pointerId, point, point});
  // Restarts the first finger from where it is now, as its movement so far is already in
  // startPosition. If it went from 0 to 50 and the second lands at 150, the pinch starts from 100,
  // not 150.
  fingers.front().start = fingers.front().now;
  startPosition = selected->Position();
  startScale = selected->Scale();
}

void StampCanvas::OnDrag(const PointerEvent& drag) {
  const auto finger = std::ranges::find(fingers, drag.pointerId, &Finger::id);
  if (!selected || finger == fingers.end()) return;
  finger->now = ToPoster(drag.position);
  if (fingers.size() == 1) return selected->SetPosition(startPosition + finger->now - finger->start);
  constexpr float UnitsToGrowByOne = 100;
  const float before = glm::distance(fingers[0].start, fingers[1].start);
  // From scale 1, spreading the fingers from 100 to 250 apart gives 1 + 150 / 100 = 2.5.
  selected->SetScale(startScale + (glm::distance(fingers[0].now, fingers[1].now) - before) / UnitsToGrowByOne);
}

// Whichever finger lifts, it ends the gesture.
void StampCanvas::OnPointerUp(const PointerEvent&) {
  // A finger that stays down is forgotten too, so its further drags do nothing.
  fingers.clear();
  const Ref<GangProfileStamp> released = std::exchange(selected, nullptr);
  if (!released) return;
  released->SetSelected(false);
  // Dropping a sticker with its position outside the canvas removes it.
  if (!Rectangle().LocalRect().Contains(released->Position())) Destroy(released->object);
}

void StampCanvas::OnWheel(Vec2 notches) {
  constexpr float GrowthOfANotch = 0.2f;
  const Ref<GangProfileStamp> stamp = StampAt(Input::I()->MousePosition().value_or(Vec2(-1)));
  if (stamp) stamp->SetScale(stamp->Scale() + notches.y * GrowthOfANotch);
}

void GangProfileModelController::Fields(FieldVisitor& f) { f("ModelView", ModelView); }

void GangProfileModelController::OnDrag(const PointerEvent& drag) {
  if (object->Get<StampCanvas>()->SelectedStamp()) return;
  // As on a poster that is 1920 pixels high.
  const Vec2 way = drag.delta * (1920 / std::max(Rectangle().ScreenBounds().Size().y, 1.0f));
  // On a poster 960 pixels high, a drag of 50 counts as 100: it turns the model by 10 degrees, or
  // changes its scale or position by 0.1. Mode None leaves the pose as it is.
  ModelPose pose = ModelView->Pose();
  if (mode == Mode::Rotation) pose.rotationY -= way.x * 0.1f;
  if (mode == Mode::Scale) pose.scale += way.y * 0.001f;
  if (mode == Mode::Move) pose.position += way * 0.001f;
  ModelView->SetPose(pose);
}

}  // namespace Qel
