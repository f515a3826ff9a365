#pragma once

#include "battle/hud/match/MatchView.h"

namespace Qel {

class Button;
class Tweener;

// The button with which the local player jumps off the bus.
class UIBattleLanding final : public MatchView {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void StartAnimationAndHide();

 private:
  void OnCreate() override;
  Task<> Close();

  Ref<Button> landingButton;
  Ref<Tweener> animLandingButton;  // it opens forwards, and closes in reverse
  bool wantsToLand = false;
};

}  // namespace Qel
