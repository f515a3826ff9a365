/*
 * Drags a copy of the object over the root canvas while the original stays in its list. The time
 * of the press decides in TakesDrag whether the drag begins here; from then on OnDrag moves the
 * copy, and OnEndDrag destroys it and reports the graphic below.
 */
#include "ui/framework/widgets/CardLift.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"

namespace Qel {
namespace {

const Registered<CardLift> registered;

}  // namespace

void CardLift::Fields(FieldVisitor& f) { f("holdSeconds", holdSeconds); }

void CardLift::OnDragPossible(const PointerEvent&) { pressedAt = Time::Real(); }

bool CardLift::TakesDrag(const PointerEvent&) const { return Time::Real() - pressedAt >= holdSeconds; }

void CardLift::OnBeginDrag(const PointerEvent& event) {
  const Ref<SceneObject> canvas = object->GetInParents<Canvas>()->Root().object;
  lifted = Instantiate(*object, canvas)->Get<RectTransform>();
  // With the anchors in one point, the size delta is the whole size.
  lifted->SetAnchors(Anchors::At(Alignment::Center));
  lifted->SetPivot({0.5f, 0.5f});
  lifted->SetSizeDelta(Rectangle().Size());
  // The finger has to find the slot below it.
  lifted->object->GetOrAdd<CanvasGroup>()->SetBlocksRaycasts(false);
  onLifted();
  OnDrag(event);
}

void CardLift::OnDrag(const PointerEvent& event) {
  if (!lifted) return;
  const RectTransform& canvas = RectTransform::Of(*lifted->object->Parent());
  if (const auto point = canvas.ScreenToLocal(event.position)) {
    // The anchored position counts from the canvas's centre: with the centre at x 500, a point at
    // 700 gives 200.
    lifted->SetAnchoredPosition(*point - canvas.LocalRect().Center());
  }
}

void CardLift::OnEndDrag(const PointerEvent& event) {
  if (!lifted) return;
  // Emptied before the event, so listeners already find IsLifted() false.
  Destroy(std::exchange(lifted, nullptr)->object);
  onDropped(event.isCancelled ? nullptr : event.hovered);
}

void CardLift::OnDisable() {
  if (lifted) Destroy(lifted->object);
}

}  // namespace Qel
