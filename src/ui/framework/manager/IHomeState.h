#pragma once

namespace Qel {

// Marks the state in which the player is at home. While it runs, a back key that no screen takes asks whether to quit,
// and a screen's run passes on the server errors that call for a reboot.
class IHomeState {
 public:
  static bool IsRunning();

 protected:
  ~IHomeState() = default;
};

}  // namespace Qel
