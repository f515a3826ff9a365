#pragma once

#include "engine/cameras/VirtualCamera.h"

namespace Qel {

// Shakes the virtual cameras that listen to impulses: a swing that dies away. A new impulse replaces the running one.
class ImpulseSource final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // `velocity` is the first swing, in metres along the camera's own axes.
  void GenerateImpulse(const Vec3& velocity);
  // Adds the swing of this frame.
  void Shake(CameraState& state) const;

 private:
  float duration = 0.3f;
  float frequency = 14;        // swings a second
  float degreesPerMetre = 10;  // it tilts the camera too, since far things hardly move otherwise

  Vec3 amplitude;
  std::optional<double> startTime;
};

}  // namespace Qel
