#pragma once

#include "battle/hud/HudParts.h"
#include "core/StepOrder.h"

namespace Qel {

class PlayerShared;
class StateBattle;
class StateBattleTeamSurvival;

// The base of the views that tell how a team battle stands. They read the rule and the viewed player in each frame, so
// a change of either needs no new binding.
class MatchView : public Component {
 public:
  static constexpr int StepOrder = StepPlace::Hud;

  void Fields(FieldVisitor& f) override;
  // It shows while it has no reason to hide. At first it has the reason BattleState.
  void SetEnable(bool enable, UI::DisableFlag reason) { root->SetActive(Allow(disableFlag, enable, reason)); }

  Ref<StateBattle> battle;

 protected:
  bool IsShown() const { return battle && root->IsActive(); }
  // Both may be empty.
  Ref<StateBattleTeamSurvival> Rule() const;
  Ref<PlayerShared> ViewedPlayer() const;

 private:
  Ref<SceneObject> root;  // the template leaves it inactive
  UI::DisableFlag disableFlag = UI::DisableFlag::BattleState;
};

// A large number of seconds. Each new one pops up with a tick.
struct CountDownDigits {
  void ChangeCount(int32_t seconds);

  NumberText number;
};

}  // namespace Qel
