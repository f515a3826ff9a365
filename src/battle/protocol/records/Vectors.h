#pragma once

#include "battle/protocol/fields/Fields.h"
#include "engine/base/Math.h"

namespace Qel::Packet {

// Two half floats.
struct Vec2 {
  Half x;
  Half y;

  bool operator==(const Vec2&) const = default;
};

// Three half floats.
struct Vec3 {
  Half x;
  Half y;
  Half z;

  bool operator==(const Vec3&) const = default;
};

inline Vec2 Pack(const Qel::Vec2& vector) { return {Half::From(vector.x), Half::From(vector.y)}; }
inline Vec3 Pack(const Qel::Vec3& vector) { return {Half::From(vector.x), Half::From(vector.y), Half::From(vector.z)}; }

// An absent vector is the zero vector.
inline Qel::Vec2 Unpack(const Maybe<Vec2>& packed) {
  const auto& [x, y] = packed.OrDefault();
  return {x.ToFloat(), y.ToFloat()};
}
inline Qel::Vec3 Unpack(const Maybe<Vec3>& packed) {
  const auto& [x, y, z] = packed.OrDefault();
  return {x.ToFloat(), y.ToFloat(), z.ToFloat()};
}

}  // namespace Qel::Packet
