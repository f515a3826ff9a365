#pragma once

#include "battle/rules/PracticeRule.h"
#include "core/ReactiveProperty.h"

namespace Qel {

enum class TrialProgress { Invalid, WaitPlayerCreate, BirdsEyeView, Playing };

// The practice room: enemies, chests and gold, without a clock and without an end. The settings screen leaves it.
class StateBattleTrial final : public PracticeRule {
 public:
  Task<> Start() override;
  bool CanAutoChargeGangSkillPower() const override { return true; }
  bool CanPostInitBot() const override { return progress.Value() != TrialProgress::Invalid; }

  ReactiveProperty<TrialProgress> progress;

 private:
  Task<> Play();
};

}  // namespace Qel
