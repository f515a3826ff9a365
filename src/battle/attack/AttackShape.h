#pragma once

#include <cstdint>

namespace Qel {

// The shapes of an attack volume. Those that end in _Z reach forward from the volume's position.
enum class AttackShape : int32_t { Capsule_Z, Cone_Z, Sphere, Box, Fan, CircleSkill, None };

}  // namespace Qel
