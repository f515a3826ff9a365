#pragma once

#include "engine/object/Ref.h"

namespace Qel {

class PlayerShared;

// What drives a player: it makes the key of each frame, and lets the player's state decide on it. The pad drives the
// local player and a bot a server player. The player owns its driver.
class PlayerIntelligence : public Object {
 public:
  explicit PlayerIntelligence(PlayerShared& owner);

  // Once a frame, after the weapons. It ends with the owner's UpdateStateIntel.
  virtual void Update(float deltaTime) = 0;

 protected:
  // Makes the owner's current key from what was gathered in its temporary key, and uses that one's triggers up.
  void CreateKey();

  Ref<PlayerShared> owner;
};

}  // namespace Qel
