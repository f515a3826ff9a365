#pragma once

#include <optional>
#include <vector>

#include "battle/protocol/records/PlayerSync.h"
#include "battle/status/StatusEffectList.h"
#include "render/fx/Fx.h"

namespace Qel {
class PlayerOnClient;
class SeEmitter;
}  // namespace Qel

namespace Qel::Battle {

// A client's side of one player's status effects: it takes them from the server's records, and plays their effects and
// sounds. It also runs the two kinds that change how the local player moves: the warp and the chase.
class StatusEffectDisplay {
 public:
  explicit StatusEffectDisplay(PlayerOnClient& player) : player(player) {}

  void Merge(const Packet::PlayerSync& sync);
  void Update();
  void StopAll();

 private:
  struct Playing {
    Game::Skill::Id id;
    Game::Effects effects;
  };

  void OnSwitchedOn(const StatusEffect& effect);
  void OnSwitchedOff(const StatusEffect& effect);
  void UpdateLoopSound();
  void Warp();

  PlayerOnClient& player;
  StatusEffectList previous;
  std::vector<Playing> playing;
  Ref<SeEmitter> seEmitter;
  std::optional<Vec3> warpDestination;
  Game::Effects chaseEffects;
};

}  // namespace Qel::Battle
