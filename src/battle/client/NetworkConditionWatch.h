#pragma once

#include "battle/session/Regulation.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/ReactiveProperty.h"

namespace Qel {

// Judges the link by how long no snapshot has come. The battle client owns it.
class NetworkConditionWatch {
 public:
  void OnSnapshot();
  void Count(float deltaTime) { silence.Count(deltaTime); }
  // Goes one level further if the silence is long enough. Returns true when it is time to give up.
  bool Judge(const BattleParamSettings::Environment& limits);

  bool HasReceived() const { return hasReceived; }

  ReactiveProperty<Battle::NetworkCondition> condition;

 private:
  BattleParamSettings::Silence silence;
  bool hasReceived = false;
};

}  // namespace Qel
