#pragma once

#include <cstdint>

namespace Qel {

// The bits of a key input's flag word. The others are never set, and ignored.
enum class KeyFlag : int32_t {
  InputWalk = 1 << 0,
  InputDash = 1 << 1,
  WalkBackward = 1 << 2,
  WalkSideward = 1 << 3,
  InputGangAction = 1 << 5,
  InputTouchReleasedOutside = 1 << 7,
  ReserveGangSkill = 1 << 8,
  BusTakeOff = 1 << 9,
  Emotion = 1 << 10,
  Reload = 1 << 12,
  Turn = 1 << 14,
  DashGetOver = 1 << 15,
  DashSliding = 1 << 16,
  DashClimb = 1 << 17,
  DashLongJump = 1 << 18,
  Dodge = 1 << 19,
  LongTouch = 1 << 22,
  Aiming = 1 << 23,
  Attack = 1 << 24,
  Touch3D = 1 << 27,
  AutoAttack = 1 << 28,
  AutoAttackAlways = 1 << 29,
  MeleeAttack = 1 << 30,
};

}  // namespace Qel
