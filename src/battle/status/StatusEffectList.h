#pragma once

#include <vector>

#include "battle/protocol/values/AttackKinds.h"
#include "battle/status/StatusEffect.h"

namespace Qel::Battle {

// The status effects on one player or drone, and what follows from them. With few exceptions, effects of one kind
// don't add up: the strongest enabled one counts. A pointer to an effect is good until the next Add or Remove.
class StatusEffectList {
 public:
  using Id = Game::Skill::Id;

  // False, and nothing changes, if an effect with that createId is there already.
  bool Add(const StatusEffect& effect);
  void Remove(int32_t createId);
  void Clear() { effects.clear(); }
  // Ages the effects, and removes those whose time is over.
  void Advance(float deltaTime);

  // Whether it is enabled or not; null if there is none.
  StatusEffect* FindByCreateId(int32_t createId);
  // The first of the enabled effects of this kind with the largest first parameter, if that is above 0.
  const StatusEffect* FindStrongest(Id type) const;
  // That effect's first parameter, or 0.
  float Strongest(Id type) const;
  // The sum of the first parameters, for the few kinds that do add up.
  float Total(Id type) const;
  // These count only enabled effects.
  bool Has(Id type) const;
  bool HasOfSet(Game::Skill::AttackSetId set) const;
  bool HasDiscoveredBy(int32_t senderId) const;
  bool HasBarrier() const { return Has(Id::Barriered) || Has(Id::DamageBarriered); }
  // Whether the carrier is neither knocked back nor knocked down.
  bool HasGuardKnockOrDown() const;

  // What an attack with these AttackAttr bits gains.
  float AttackRate(int32_t attr) const;
  // A load of gold and an effect that pull the same way don't add up either.
  float MoveSpeedRate(float speedRateByGoldAmount) const;
  float DamageGuardRate(bool isAiming) const;
  float RobberyResistRate(bool isAiming) const;

  auto begin() { return effects.begin(); }
  auto end() { return effects.end(); }
  auto begin() const { return effects.begin(); }
  auto end() const { return effects.end(); }
  size_t size() const { return effects.size(); }
  StatusEffect& operator[](size_t index) { return effects[index]; }

 private:
  std::vector<StatusEffect> effects;
};

}  // namespace Qel::Battle
