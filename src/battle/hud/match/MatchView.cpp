/*
 * Gives the match views their shared access to the rule and the viewed player, and the countdown
 * its pop and tick.
 */
#include "battle/hud/match/MatchView.h"

#include "audio/SoundManager.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/rules/team/StateBattleTeamSurvival.h"
#include "battle/session/StateBattle.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {

void MatchView::Fields(FieldVisitor& f) { f("root", root); }

Ref<StateBattleTeamSurvival> MatchView::Rule() const { return battle->RuleAs<StateBattleTeamSurvival>(); }

Ref<PlayerShared> MatchView::ViewedPlayer() const { return battle->cockpit ? battle->cockpit->targetPlayer : nullptr; }

void CountDownDigits::ChangeCount(int32_t seconds) {
  // Callers may pass the count in each frame; without this test the tween and the sound would
  // start again each time.
  if (number.shown == seconds) return;
  number.Set(seconds);
  if (const Ref<TweenSet> pop = number.text->object->GetInParents<TweenSet>()) pop->Play();
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_countdown");
}

}  // namespace Qel
