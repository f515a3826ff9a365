#pragma once

#include <optional>
#include <vector>

#include "engine/scene/Component.h"
#include "proto/Forward.h"

namespace Qel {

class DailyLoginBonusItem;

// The rewards among which the player chooses the next day's login bonus. The third is for members.
class DailyLoginBonusChoice final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Show(const ::common::DailyLoginBonus& bonus);
  // The index of the chosen reward; nothing if it is still the old one, or if it is too late to change it.
  std::optional<int> Changed() const;

 private:
  std::vector<Ref<DailyLoginBonusItem>> loginBonusItems;
  int nextDayRewardIdx = 0;
  int64_t changeableDate = 0;
};

// Returns whether the server has taken the new choice.
Task<bool> SetNextDayLoginBonus(int dailyLoginBonusId, int rewardIndex);

}  // namespace Qel
