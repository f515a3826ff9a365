/*
 * Registers the obstacle component and exposes its shape and measures as named fields, without
 * checking their values.
 */
#include "engine/navigation/NavigationObstacle.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

const Registered<NavigationObstacle> registered;

}  // namespace

void NavigationObstacle::Fields(FieldVisitor& f) {
  f("shape", shape);
  f("center", center);
  f("size", size);
  f("radius", radius);
  f("height", height);
}

}  // namespace Qel
