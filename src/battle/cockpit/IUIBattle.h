#pragma once

namespace Qel {

// A view of the battle. The cockpit disposes it when another cockpit takes over, which then sets the same view up
// again.
class IUIBattle {
 public:
  // Stops listening to the battle and to the viewed player.
  virtual void Dispose() = 0;

 protected:
  ~IUIBattle() = default;
};

}  // namespace Qel
