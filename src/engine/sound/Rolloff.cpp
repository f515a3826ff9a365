/*
 * Turns a distance into a gain by the chosen mode.
 */
#include "engine/sound/Rolloff.h"

#include "engine/fields/Fields.h"

namespace Qel {

void Rolloff::Fields(FieldVisitor& f) {
  f("mode", mode);
  f("minDistance", minDistance);
  f("maxDistance", maxDistance);
  f("curve", curve);
}

float Rolloff::GainAt(float distance) const {
  if (mode == Mode::Custom) return curve.Evaluate(InverseLerp(0, maxDistance, distance));
  if (distance <= minDistance) return 1;
  if (mode == Mode::Linear) return distance >= maxDistance ? 0 : 1 - InverseLerp(minDistance, maxDistance, distance);
  // With 1 and 500, a distance of 4 gives 0.25. The outer max keeps the gain from passing 1 if
  // maxDistance is below minDistance.
  return minDistance / std::max(std::min(distance, maxDistance), minDistance);
}

}  // namespace Qel
