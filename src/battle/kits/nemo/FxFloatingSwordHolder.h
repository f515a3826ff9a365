#pragma once

#include <array>
#include <vector>

#include "engine/scene/Component.h"

namespace Qel {

class ParticleSystem;

// Holds one effect for each of the floating sword's three slashes, and shows one of them at a time.
class FxFloatingSwordHolder final : public Component {
 public:
  static constexpr int NoSlash = -1;

  void Fields(FieldVisitor& f) override;

  // Shows the effect of that slash from its start, or none. Any other index changes nothing.
  void SetActive(int slashIndex);
  // Sets the speed of the particles of all three effects.
  void SetEffectSpeed(float speed);
  // Turns the effects by so many degrees of yaw.
  void SetAngleOffset(float angle);

 private:
  void OnCreate() override;

  std::array<Ref<SceneObject>, 3> attacks;
  std::vector<Ref<ParticleSystem>> systems;
};

}  // namespace Qel
