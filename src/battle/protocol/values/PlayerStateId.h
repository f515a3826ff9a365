#pragma once

#include <cstdint>

namespace Qel {

// The states of a player. The gaps are numbers that no state uses any more.
enum class PlayerStateId : int32_t {
  Invalid = 0,
  Idle = 1,
  Walk = 2,
  Dash = 3,
  DashGetOver = 4,
  DashSliding = 5,
  DashClimb = 6,
  DashLongJump = 8,
  DashLanding = 9,
  Dodge = 10,
  Jump = 11,
  Landing = 12,
  Fly = 13,
  Aim = 14,
  Reload = 17,
  Unlock = 18,
  GangSkill = 20,
  Dying = 21,
  Dead = 23,
  Respawn = 24,
  Emotion = 25,
  Stun = 26,
  KnockBack = 27,
  Knockdown = 28,
  Upper = 29,
  GangActionCharging = 30,
  GangAction = 31,
  Invisible = 32,
  GameEvent = 33,
  MeleeAttack = 34,
  TakeOff = 35,
  Freezing = 36,
  NumOfValues = 37,
};

}  // namespace Qel
