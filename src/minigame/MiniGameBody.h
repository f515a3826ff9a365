#pragma once

#include <array>

#include "engine/scene/Component.h"
#include "engine/task/Task.h"

namespace Qel {

class MiniGameBody;
class Selectable;

namespace MiniGame {

// The console's buttons, as bits.
enum Button : uint32_t { Select = 1, Start = 2, A = 4, B = 8 };

}  // namespace MiniGame

// The base of a game for the console: a template in "MiniGame/", with this on its root.
class MiniGameBase : public Component {
 public:
  virtual void OnBodyEnabled() {}
  virtual void OnFrame(float) {}
  virtual void OnPhysicsStep(float) {}

  Ref<MiniGameBody> body;
};

// The drawn console. It runs the game below `displayRoot`, and hands it the buttons. Holding Select and Start puts the
// game in anew.
class MiniGameBody final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void FixedStep() override;

  // Whether all of them are held, and whether none of them is.
  bool IsKeyPress(uint32_t keys) const { return (held & keys) == keys; }
  bool IsKeyRelease(uint32_t keys) const { return (held & keys) == 0; }
  // Whether that has become so since the last physics step.
  bool IsKeyOnTrig(uint32_t keys) const { return IsKeyPress(keys) && (heldBefore & keys) == 0; }
  bool IsKeyOffTrig(uint32_t keys) const { return IsKeyRelease(keys) && (heldBefore & keys) == keys; }
  // Whether one or more of all buttons has gone down, or up, since then.
  bool IsAnyOnTrig() const { return (held & ~heldBefore) != 0; }
  bool IsAnyOffTrig() const { return (heldBefore & ~held) != 0; }

 private:
  void OnCreate() override;
  void OnEnable() override;
  void SetHeld(uint32_t key, bool isHeld);
  Task<> ReloadCassette();

  Ref<SceneObject> displayRoot;
  std::array<Ref<Selectable>, 4> buttons;  // in the order of their bits
  Ref<MiniGameBase> game;
  uint32_t held = 0;
  uint32_t heldBefore = 0;  // at the end of the last physics step
  uint32_t releasing = 0;   // let go before a physics step has seen them held
  bool isLoading = false;
};

}  // namespace Qel
