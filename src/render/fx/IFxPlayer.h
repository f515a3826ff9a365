#pragma once

namespace Qel {

// Whose effect it is: a player of the battle.
class IFxPlayer {
 public:
  // It is this device's player, and the one that the cockpit shows.
  virtual bool IsCockpitTargetPlayerLocal() const = 0;

 protected:
  ~IFxPlayer() = default;
};

}  // namespace Qel
