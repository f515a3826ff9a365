/*
 * Maps a state id to the matching object inside the same PlayerStates, so that a caller with only
 * an id can use it through the base class. The pointer refers to a member: the caller must not
 * delete it.
 */
#include "battle/player/states/PlayerStates.h"

namespace Qel {

PlayerState* PlayerStates::Find(PlayerStateId state) {
  using enum PlayerStateId;
  switch (state) {
    case Idle: return &idle;
    case Walk: return &walk;
    case Dash: return &dash;
    case Dodge: return &dodge;
    case Jump: return &jump;
    case Fly: return &fly;
    case Landing: return &landing;
    case DashLongJump: return &dashLongJump;
    case DashLanding: return &dashLanding;
    case TakeOff: return &takeOff;
    case DashGetOver: return &dashGetOver;
    case DashSliding: return &dashSliding;
    case DashClimb: return &dashClimb;
    case Aim: return &aim;
    case Reload: return &reload;
    case MeleeAttack: return &meleeAttack;
    case GangActionCharging: return &gangActionCharging;
    case GangAction: return &gangAction;
    case GangSkill: return &gangSkill;
    case Stun: return &stun;
    case KnockBack: return &knockBack;
    case Knockdown: return &knockdown;
    case Upper: return &upper;
    case Freezing: return &freezing;
    case Dead: return &dead;
    case Respawn: return &respawn;
    case Emotion: return &emotion;
    case Invisible: return &invisible;
    case GameEvent: return &gameEvent;
    // Any id without a case gives null, so test the result. Because of this default the compiler
    // won't warn about a forgotten state: a new one needs both a member and a case.
    default: return nullptr;
  }
}

}  // namespace Qel
