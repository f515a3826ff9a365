#pragma once

namespace Qel::UI {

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

}  // namespace Qel::UI
