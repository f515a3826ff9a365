#pragma once

#include "battle/ai/PlayerIntelligence.h"

namespace Qel {

// Drives the local player. It completes the key that the cockpit has gathered from the pad: with the player's attack
// settings, and with whether the stick points sideways or back.
class PlayerIntelligencePadControl final : public PlayerIntelligence {
 public:
  using PlayerIntelligence::PlayerIntelligence;

  void Update(float deltaTime) override;
};

}  // namespace Qel
