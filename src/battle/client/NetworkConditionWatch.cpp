/*
 * Raises the network condition step by step as the silence since the last snapshot grows, and
 * returns it to normal when one arrives.
 */
#include "battle/client/NetworkConditionWatch.h"

namespace Qel {

using enum Battle::NetworkCondition;

void NetworkConditionWatch::OnSnapshot() {
  silence = {};
  hasReceived = true;
  if (condition.Value() == NoResponse_Level1 || condition.Value() == NoResponse_Level2) condition.SetValue(Normal);
}

bool NetworkConditionWatch::Judge(const BattleParamSettings::Environment& limits) {
  const auto hasLasted = [this](const BattleParamSettings::Silence& limit) {
    return hasReceived && silence.HasReached(limit);
  };
  if (condition.Value() == NoResponse_Level2) return hasLasted(limits.disconnect);
  // The higher level is tested first, so one call climbs a single level, however long the silence.
  if (condition.Value() == NoResponse_Level1 && hasLasted(limits.warningLevel2)) condition.SetValue(NoResponse_Level2);
  if (condition.Value() == Normal && hasLasted(limits.warningLevel1)) condition.SetValue(NoResponse_Level1);
  return false;
}

}  // namespace Qel
