#include "engine/base/Ease.h"

#include "engine/base/Math.h"

namespace Qel {
namespace {

float InBack(float t) {
  constexpr float Overshoot = 1.70158f;  // overshoots by 10 %
  return t * t * ((Overshoot + 1) * t - Overshoot);
}

float OutElastic(float t) {
  constexpr float Damping = 10;
  constexpr float Period = 0.3f;
  return 1 - std::exp2(-Damping * t) * std::cos(t * 2 * Pi / Period);
}

// A fall, then three arcs, each half as long as the one before.
float OutBounce(float t) {
  constexpr float WholeTime = 2.75f;  // in units of the first fall's duration
  float time = t * WholeTime;
  float halfArc = 1;
  while (time > halfArc && halfArc > 0.125f) {
    time -= halfArc * 1.5f;
    halfArc /= 2;
  }
  return 1 - halfArc * halfArc + time * time;
}

}  // namespace

float Eased(Ease ease, float t) {
  if (t <= 0 || t >= 1) return Clamp01(t);
  const float rest = 1 - t;
  switch (ease) {
    case Ease::Linear: break;
    case Ease::In: return t * t;
    case Ease::Out: return 1 - rest * rest;
    case Ease::InOut: return glm::smoothstep(0.0f, 1.0f, t);
    case Ease::InCubic: return t * t * t;
    case Ease::OutCubic: return 1 - rest * rest * rest;
    case Ease::InBack: return InBack(t);
    case Ease::OutBack: return 1 - InBack(rest);
    case Ease::OutElastic: return OutElastic(t);
    case Ease::OutBounce: return OutBounce(t);
  }
  return t;
}

}  // namespace Qel
