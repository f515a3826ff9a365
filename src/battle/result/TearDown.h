#pragma once

#include <vector>

#include "engine/task/Task.h"

namespace Qel {

class BattleClient;
class SceneObject;
class StateBattle;

// The steps that take a finished fight apart, before the victory scene is built on its stage.
namespace TearDown {

inline constexpr int VictoryLimitDestroyObjectPerFrame = 30;

// Snapshots and the pad no longer move anybody, and every player who is still up goes idle.
void StopEverySyncAllPlayers(BattleClient& client);
// Ends the cards and the status effects of every player of both roles.
void RemoveBuffEffectAllPlayers(const StateBattle& battle);
// Switches the players and the enemies of both roles off, with their bodies and their physics. They stay listed.
void HideAllPlayers(const StateBattle& battle);

// Takes the spawned objects, drones, chests and gold out of the lists of both roles, and destroys them a few at a time.
Task<> DestroyNetworkObjects(Ref<StateBattle> battle);
// Waits a frame after each VictoryLimitDestroyObjectPerFrame objects, and one at the end unless there were none.
Task<> DestroyNetworkObjectsInternal(std::vector<Ref<SceneObject>> objects);

}  // namespace TearDown
}  // namespace Qel
