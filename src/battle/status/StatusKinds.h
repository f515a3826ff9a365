#pragma once

#include <array>
#include <initializer_list>
#include <optional>

#include "battle/status/StatusEffect.h"

// What the kinds of status effect do on the server, apart from hits (Riders.h). Kinds that only change a rate have no
// code: StatusEffectList answers for them.

namespace Qel {
class DroneServer;
class PlayerServer;
class PlayerShared;
}  // namespace Qel

namespace Qel::Battle {

// An enabled effect with a new id, made by a player of the server. Add it to a player's list, or to an attack's.
StatusEffect MakeStatusEffect(const PlayerShared& maker, Game::Skill::Id type, float duration,
                              std::initializer_list<float> params = {});

// False for the ids that name no status effect. A card leaves such a skill out.
bool HasKind(Game::Skill::Id type);
// Whether this kind can be resisted and healed.
bool IsBadStatus(Game::Skill::Id type);
// Whether this kind sends out a blast when it is switched off. Its first parameter is the blast's radius.
bool IsCircleSkill(Game::Skill::Id type);
// The radius of the circle that is shown while the card is held; 0 for a kind without a reach.
float EffectCircleRadius(Game::Skill::Id type, std::span<const float> params);

// What an Attack, Bullet or circle kind gives its victims: new, and switched on. Nothing for the other kinds.
std::optional<StatusEffect> CreateVictimEffect(const StatusEffect& source, const PlayerServer& maker);

// Whether a card may switch this kind on now.
bool CanEmit(Game::Skill::Id type, const PlayerShared& carrier);
// Switches one of the carrier's effects, and does what its kind does at that moment.
void SwitchStatusEffect(PlayerServer& carrier, int32_t createId, bool on);

// Lets one carrier's effects act at their intervals. Of several poisons, burns, leaks or heals only the strongest does.
class StatusEffectTicker {
 public:
  void Update(PlayerServer& carrier, float deltaTime);
  // Only poison and burns act on a drone.
  void Update(DroneServer& carrier, float deltaTime);

 private:
  // Counts down the interval of one of the kinds of which only the strongest acts.
  bool IsDue(const StatusEffect& strongest, float deltaTime);

  std::array<float, 4> secondsUntilTick{};
};

}  // namespace Qel::Battle
