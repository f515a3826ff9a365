/*
 * Offers the listeners of each event as a field under the event's name, so that a FieldVisitor
 * reaches them.
 */
#include "engine/ui/events/EventTrigger.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<EventTrigger> registered;

}  // namespace

void EventTrigger::Fields(FieldVisitor& f) {
  f("onPointerDown", onPointerDown.calls);
  f("onPointerUp", onPointerUp.calls);
  f("onBeginDrag", onBeginDrag.calls);
  f("onDrag", onDrag.calls);
  f("onEndDrag", onEndDrag.calls);
}

}  // namespace Qel
