/*
 * Remembers the strength and start of the latest impulse and computes the swing from the time
 * since then. Shake changes only the state that it is given, so nothing adds up from frame to
 * frame.
 */
#include "engine/cameras/ImpulseSource.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

const Registered<ImpulseSource> registered;

}  // namespace

void ImpulseSource::Fields(FieldVisitor& f) {
  f("duration", duration);
  f("frequency", frequency);
  f("degreesPerMetre", degreesPerMetre);
}

void ImpulseSource::GenerateImpulse(const Vec3& velocity) {
  amplitude = velocity;
  startTime = Time::Now();
}

void ImpulseSource::Shake(CameraState& state) const {
  // Without an impulse, the elapsed time counts as over.
  const float elapsed = startTime ? static_cast<float>(Time::Now() - *startTime) : duration;
  // This also keeps a duration of 0 out of the division below.
  if (elapsed >= duration) return;
  const float left = 1 - elapsed / duration;
  const float phase = 2 * Pi * frequency * elapsed;
  // Each axis has its own frequency, or the camera would slide along one line.
  const Vec3 swing = amplitude * Vec3(std::cos(phase * 0.8f), std::cos(phase), std::cos(phase * 0.6f)) * left * left;
  // The position comes first, so that the swing follows the axes from before the tilt.
  state.position += state.rotation * swing;
  state.rotation *= FromEuler(Vec3(-swing.y, 0, swing.x) * degreesPerMetre);
}

}  // namespace Qel
