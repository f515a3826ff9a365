#pragma once

#include <utility>

#include "battle/status/StatusEffectList.h"
#include "engine/object/Ref.h"

namespace Qel {

// One look for each thing that cards add to a player's blows, and a plain one. A template may leave any out.
template <class Look>
struct Enchantments {
  // Calls `visit(Look&, bool isShown)` for each. Several may show together; the plain one shows when no other does.
  void ForEach(const Battle::StatusEffectList& effects, auto visit) const {
    using Set = Game::Skill::AttackSetId;
    using Id = Game::Skill::Id;
    const std::pair<Look*, bool> looks[] = {
        {poison.Get(), effects.HasOfSet(Set::Poison)},         {slow.Get(), effects.HasOfSet(Set::DownMoveSpeed)},
        {penetrate.Get(), effects.Has(Id::IgnoreGuardAttack)}, {paint.Get(), effects.Has(Id::PaintAttack)},
        {diarrhea.Get(), effects.HasOfSet(Set::Diarrhea)},     {stun.Get(), effects.HasOfSet(Set::Stun)}};
    bool isEnchanted = false;
    for (const auto& [look, isShown] : looks) {
      if (look) visit(*look, isShown);
      isEnchanted |= isShown;
    }
    if (plain) visit(*plain, !isEnchanted);
  }

  Ref<Look> plain, poison, slow, penetrate, paint, diarrhea, stun;
};

}  // namespace Qel
