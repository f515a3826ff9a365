#pragma once

#include <array>
#include <cstdint>
#include <span>

#include "core/game/Skill.h"

namespace Qel::Packet {
struct StatusEffect;
}

namespace Qel::Battle {

// Something that changes a player or a drone for a while: a buff, a poison, a mark, a rider on the next hit. It is a
// plain value, known by its `createId`. It sits in a StatusEffectList, or rides in an attack.
struct StatusEffect {
  static constexpr size_t MaxParams = 5;
  static constexpr float Infinite = -1;

  static StatusEffect FromPacket(const Packet::StatusEffect& packet);
  // `targetId` is the carrier's object id, or 0 for an effect that rides in an attack.
  void ToPacket(Packet::StatusEffect& packet, int32_t targetId) const;

  // Returns 0 beyond the last parameter.
  float Param(size_t index) const { return index < paramCount ? params[index] : 0; }
  // A parameter that holds a number of an enumeration.
  int32_t Choice(size_t index) const { return static_cast<int32_t>(Param(index)); }
  // Those beyond MaxParams are dropped.
  void SetParams(std::span<const float> values);

  // For the kinds whose first two parameters are a type and a value: that share of `whole` for the type 0, the value
  // itself for 1.
  float AmountOf(float whole) const { return Param(1) * (Choice(0) == 0 ? whole : Choice(0) == 1 ? 1 : 0); }
  bool IsInfinite() const { return duration < 0; }
  bool HasExpired() const { return !IsInfinite() && timeCount >= duration; }

  Game::Skill::Id type = Game::Skill::Id::None;
  int32_t createId = 0;  // from the server's counter; the copies of one effect share it
  int32_t ownerId = 0;   // the player who made it
  int32_t senderId = 0;
  int32_t slotIndex = -1;  // of the card that it comes from
  float duration = 0;
  float timeCount = 0;
  bool enable = false;
  float intervalTime = 0;  // for the kinds that act again and again: the time since they last did

 private:
  std::array<float, MaxParams> params{};
  size_t paramCount = 0;
};

}  // namespace Qel::Battle
