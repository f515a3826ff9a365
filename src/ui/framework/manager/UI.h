#pragma once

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

// The reasons for which a piece of the battle's interface is hidden. It shows while there is none.
enum class DisableFlag : int {
  None = 0,
  Master = 1,
  BattleState = 2,
  PlayerState = 4,
  Cockpit = 8,
  Busrun = 16,
  Weapon = 32,
  Tutorial = 64,
  Emotion = 128,
};

constexpr DisableFlag operator|(DisableFlag first, DisableFlag second) {
  return static_cast<DisableFlag>(static_cast<int>(first) | static_cast<int>(second));
}
constexpr DisableFlag Set(DisableFlag& flags, DisableFlag bits, bool on) {
  return flags = on ? flags | bits : static_cast<DisableFlag>(static_cast<int>(flags) & ~static_cast<int>(bits));
}
constexpr bool Any(DisableFlag flags) { return flags != DisableFlag::None; }

}  // namespace UI

}  // namespace Qel
