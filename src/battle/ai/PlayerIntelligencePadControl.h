#pragma once

#include "battle/ai/PlayerIntelligence.h"
#include "engine/base/Math.h"

namespace Qel {

struct KeyInput;

// Drives the local player. It completes the key that the cockpit has gathered from the pad: a long touch becomes
// aiming, and directions on the screen become directions in the world, as the camera looks.
class PlayerIntelligencePadControl final : public PlayerIntelligence {
 public:
  using PlayerIntelligence::PlayerIntelligence;

  void Update(float deltaTime) override;

 private:
  void CompleteGatheredKey(KeyInput& key) const;
  void TurnCameraRound() const;
  float CameraYaw() const;
  // Level, and of length 1 or zero.
  Vec3 ToWorld(Vec2 stick) const;
  // Where the body is to face, or KeyInput::NoYaw if it faces the way it moves.
  float TargetYaw() const;
};

}  // namespace Qel
