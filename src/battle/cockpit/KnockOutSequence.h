#pragma once

#include <string>

#include "engine/object/Ref.h"
#include "engine/task/Task.h"

namespace Qel {

class PlayerClient;
class PlayerShared;
class StateBattle;

// What follows the knock-out of the player whom a cockpit shows.
namespace KnockOutSequence {

// For the local player: names the cause, turns the camera to the killer, and changes to a spectator's cockpit behind a
// countdown. It stops where it is when the result begins. It outlives the cockpit, so it ends with the battle.
Task<> Play(Ref<StateBattle> battle);

// Empty if nothing is known of the attack, or no player has made it.
Ref<PlayerClient> GetKiller(const PlayerShared& victim);
std::string CauseOfDeath(const PlayerShared& victim);
// A team mate of the viewer's own player who still stands. May be empty.
Ref<PlayerClient> GetAliveSameTeamMember(const StateBattle& battle);
// Who is worth watching next: such a team mate, the killer, or the richest. Empty if nobody stands.
Ref<PlayerClient> GetNextTarget(const StateBattle& battle, Ref<PlayerClient> killer);

}  // namespace KnockOutSequence
}  // namespace Qel
