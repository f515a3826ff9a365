#pragma once

#include <cstdint>

namespace Qel {

// The kinds of object that weapons and special skills spawn.
enum class BulletType : int32_t {
  Invalid = 0,
  ElectricTackle = 1,
  Vanquish = 2,
  Teleport = 3,
  Blackhole = 4,
  ChargeBall = 5,
  ExplosionBall = 6,
  WarpSlash = 7,
  WarpKill = 8,
  KillerDrone = 9,
  SearchDrone = 10,
  StealDrone01 = 11,
  StealDrone02 = 12,
  StealDrone03 = 13,
  StealDroneControl = 14,
  Bazooka = 15,
  Heli = 16,
  HeliMissile = 17,
  Handcuff = 18,
  DamageBarrier = 19,
  FlameHovering = 20,
  FlameAvatar = 21,
  FloatingSword = 22,
  DemonGate = 23,
  RavovOdudo = 24,
  TeslaCoil = 25,
  Barrier = 26,
};

}  // namespace Qel
