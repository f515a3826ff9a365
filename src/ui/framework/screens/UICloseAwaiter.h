#pragma once

#include "engine/scene/Component.h"
#include "engine/task/Source.h"

namespace Qel {

// Added to a screen by someone who didn't open it, to wait until the player has dismissed it. It lives for one wait:
//   co_await screen->GetOrAdd<UICloseAwaiter>()->WaitForClose();
class UICloseAwaiter final : public Component {
 public:
  // Ends when the view on its object has closed, or that object is hidden or destroyed.
  Task<> WaitForClose();

 private:
  void OnDisable() override { Finish(); }
  void Finish();

  Source<> closed{nullptr};
};

}  // namespace Qel
