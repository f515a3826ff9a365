#pragma once

#include "battle/hud/match/MatchView.h"

namespace Qel {

// The last ten seconds of the robbery phase.
class UIBattleCountDown final : public MatchView {
 public:
  static constexpr int32_t FirstShownSecond = 10;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  void ApplyTime(float secondsLeft);

  Ref<SceneObject> rootCountDown;
  CountDownDigits digits;
};

}  // namespace Qel
