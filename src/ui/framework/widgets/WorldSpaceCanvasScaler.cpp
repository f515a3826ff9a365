/*
 * Scales a canvas by the inverse of its units per metre: 100 gives 0.01.
 */
#include "ui/framework/widgets/WorldSpaceCanvasScaler.h"

#include <limits>

namespace Qel {

const Registered<WorldSpaceCanvasScaler> registered;

void WorldSpaceCanvasScaler::SetPixelPerUnit(float value) {
  // The lower bound keeps the result finite for zero and below.
  object->SetLocalScale(Vec3(1 / std::max(value, std::numeric_limits<float>::min())));
}

}  // namespace Qel
