/*
 * Holds a player's state objects side by side as members, so a change of state allocates nothing.
 * Other code can also reach one state's data by name, as PlayerState does when it drops a request
 * through gangAction.executionId. Members keep their values between stays, so OnEnter must reset
 * whatever has to start fresh.
 */
#pragma once

#include "battle/player/states/AirStates.h"
#include "battle/player/states/AttackStates.h"
#include "battle/player/states/EventStates.h"
#include "battle/player/states/GroundStates.h"
#include "battle/player/states/HitStates.h"
#include "battle/player/states/StageActionStates.h"

namespace Qel {

// All the state objects of one player. They live as long as the player does.
struct PlayerStates {
  // Null for a state that has no behaviour.
  PlayerState* Find(PlayerStateId state);

  // Must stay the first member: the initializers below read it, and members are initialized in the
  // order of declaration.
  PlayerShared& owner;

  PlayerStateIdle idle{owner};
  PlayerStateWalk walk{owner};
  PlayerStateDash dash{owner};
  PlayerStateDodge dodge{owner};
  PlayerStateJump jump{owner};
  PlayerStateFly fly{owner};
  PlayerStateLanding landing{owner};
  PlayerStateDashLongJump dashLongJump{owner};
  PlayerStateDashLanding dashLanding{owner};
  PlayerStateTakeOff takeOff{owner};
  PlayerStateDashGetOver dashGetOver{owner};
  PlayerStateDashSliding dashSliding{owner};
  PlayerStateDashClimb dashClimb{owner};
  PlayerStateAim aim{owner};
  PlayerStateReload reload{owner};
  PlayerStateMeleeAttack meleeAttack{owner};
  PlayerStateGangActionCharging gangActionCharging{owner};
  PlayerStateGangAction gangAction{owner};
  PlayerStateSpecialSkill gangSkill{owner};
  PlayerStateStun stun{owner};
  // Two objects of one class, told apart by the id, so each has its own timers.
  PlayerStateKnock knockBack{owner, PlayerStateId::KnockBack};
  PlayerStateKnock knockdown{owner, PlayerStateId::Knockdown};
  PlayerStateUpper upper{owner};
  PlayerStateFreezing freezing{owner};
  PlayerStateDead dead{owner};
  PlayerStateRespawn respawn{owner};
  PlayerStateEmotion emotion{owner};
  PlayerStateInvisible invisible{owner};
  PlayerStateGameEvent gameEvent{owner};
};

}  // namespace Qel
