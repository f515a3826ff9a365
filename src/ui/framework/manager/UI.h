#pragma once

#include "core/game/DisableFlag.h"
#include "engine/object/Ref.h"

namespace Qel {

// The owner of a piece of UI: any Object, or nullptr for none. The UI is removed together with its owner.
using UIOwner = Ref<const Object>;

namespace UI {

// The drawing order, from back to front, is Home, Battle, Common, the blur, Modal, System, Debug.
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
