/*
 * Registers the route component and ties its four references to their field names; a route holds
 * parts and has no behaviour of its own.
 */
#include "battle/stage/BusRoute.h"

#include "battle/stage/BusController.h"
#include "core/timeline/PlayableDirectorController.h"
#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<BusRoute> registered;

}  // namespace

void BusRoute::Fields(FieldVisitor& f) {
  f("busController", busController);
  f("introTimeline", introTimeline);
  f("routeLine", routeLine);
  f("cameraRoot", cameraRoot);
}

}  // namespace Qel
