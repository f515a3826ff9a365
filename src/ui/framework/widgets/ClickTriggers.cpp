/*
 * Finds taps beside an area by remembering the fingers that came down outside it, and passes
 * clicks on to bound listeners.
 */
#include "ui/framework/widgets/ClickTriggers.h"

#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/ui/layout/RectTransform.h"

namespace Qel {
namespace {

const Registered<OutsideClickDetector, PointerClickEventTrigger> registered;

}  // namespace

void OutsideClickDetector::Fields(FieldVisitor& f) {
  f("protectedArea", protectedArea);
  f("onClick", onClick.calls);
}

void OutsideClickDetector::FrameStep() {
  for (const Touch& touch : Input::I()->Touches()) {
    // Asked again for each touch, since a listener of onClick may remove the area.
    if (!protectedArea) return;
    if (touch.fingerId == MouseFinger) continue;
    const bool isOutside = !protectedArea->ContainsScreenPoint(touch.position);
    if (touch.phase == TouchPhase::Began && isOutside) outsideFingerIds.push_back(touch.fingerId);
    // The finger is forgotten however its touch ends, so a later touch with the same id starts
    // afresh.
    const bool beganOutside = touch.IsOver() && std::erase(outsideFingerIds, touch.fingerId) > 0;
    if (beganOutside && isOutside && touch.phase == TouchPhase::Ended) onClick();
  }
}

void PointerClickEventTrigger::Fields(FieldVisitor& f) { f("onPointerClickEvent", onPointerClickEvent.calls); }

}  // namespace Qel
