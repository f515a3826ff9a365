/*
 * Reads the robbery phase's remaining time in each frame and shows it once few enough seconds are
 * left.
 */
#include "battle/hud/match/UIBattleCountDown.h"

#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {

namespace {
const Registered<UIBattleCountDown> registered;
}

void UIBattleCountDown::Fields(FieldVisitor& f) {
  MatchView::Fields(f);
  f("rootCountDown", rootCountDown);
  f("textCountDown", digits.number.text);
}

void UIBattleCountDown::FrameStep() {
  if (IsShown() && Rule()) ApplyTime(Rule()->timeOfRobberyPhase.Value().value);
}

void UIBattleCountDown::ApplyTime(float secondsLeft) {
  // Rounded up: 10.1 gives 11 and stays hidden, 9.2 shows 10, and 0 appears only when the time is
  // up.
  const int32_t seconds = Ceil(secondsLeft);
  rootCountDown->SetActive(seconds <= FirstShownSecond);
  if (seconds <= FirstShownSecond) digits.ChangeCount(seconds);
}

}  // namespace Qel
