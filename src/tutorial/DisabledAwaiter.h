#pragma once

#include "engine/scene/Component.h"
#include "engine/task/Source.h"

namespace Qel {

// Added to any object, to wait until that is next disabled or destroyed, even if it is enabled again at once.
class DisabledAwaiter final : public Component {
 public:
  // Cancels an earlier wait.
  Task<> WaitForDestroy() {
    disabled = Source<>(nullptr);
    return disabled.Answer();
  }

 private:
  void OnDisable() override { disabled.Set(); }

  Source<> disabled{nullptr};
};

}  // namespace Qel
