/*
 * Keeps the table from rule to component factory that the battle state uses to add its rule.
 */
#include "battle/session/StateBattleRule.h"

#include <map>

#include "battle/session/StateBattle.h"
#include "engine/task/Awaiters.h"

namespace Qel {

namespace {

// Built on first use, because RuleKind constants in other files register during static
// initialization, whose order across files is not fixed.
std::map<Battle::Rule, RuleKindEntry::Attach>& RuleKinds() {
  static std::map<Battle::Rule, RuleKindEntry::Attach> kinds;
  return kinds;
}

}  // namespace

Task<> StateBattleRule::Exit() { co_await NextFrame(); }

float StateBattleRule::GameTime() const { return battle->Time(); }

RuleKindEntry::RuleKindEntry(Battle::Rule rule, Attach attach) { RuleKinds()[rule] = attach; }

Ref<StateBattleRule> RuleKindEntry::Add(SceneObject& object, Battle::Rule rule) { return RuleKinds().at(rule)(object); }

}  // namespace Qel
