#pragma once

#include "core/game/DisableFlag.h"
#include "engine/object/Ref.h"

namespace Qel {

// In whose name a piece of the interface exists: any Object, or nullptr for nobody. What an owner holds goes with it.
using UIOwner = Ref<const Object>;

namespace UI {

// From the lowest up they are drawn: Home, Battle, Common, then the blur, then Modal, System, Debug.
enum class Canvas : int {
  System,  // the cover, the loading screen, and what must show above them
  Common,  // screens of several states, and the modal ones that lie under another
  Home,
  Battle,
  Debug,
  Modal,  // the topmost modal screen
};
inline constexpr int CanvasCount = static_cast<int>(Canvas::Modal) + 1;

}  // namespace UI

}  // namespace Qel
