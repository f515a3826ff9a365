#pragma once

#include "engine/fields/Fields.h"

namespace Qel {

// A place in a rectangle, as templates name it.
enum class Alignment { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };

// From (0, 0) at the lower left to (1, 1).
inline Vec2 FractionOf(Alignment alignment) {
  const int index = static_cast<int>(alignment);
  return Vec2(index % 3, 2 - index / 3) * 0.5f;
}

// Where a rectangle hangs in its parent, in fractions of the parent. Along an axis on which the two differ it
// stretches. Written as an Alignment, as "Stretch", "TopStretch", "MiddleStretch", "BottomStretch", "LeftStretch",
// "CenterStretch" or "RightStretch", or as [minX, minY, maxX, maxY].
struct Anchors {
  static Anchors At(Alignment alignment) { return {FractionOf(alignment), FractionOf(alignment)}; }
  bool operator==(const Anchors&) const = default;

  Vec2 min;
  Vec2 max{1, 1};
};

// Room along the four edges. Written as one number, [horizontal, vertical] or [left, top, right, bottom].
struct Insets {
  Vec2 LowerLeft() const { return {left, bottom}; }
  Vec2 UpperRight() const { return {right, top}; }
  Vec2 Total() const { return LowerLeft() + UpperRight(); }
  // At the left or the top, where reading starts.
  float Leading(int axis) const { return axis == 0 ? left : top; }
  bool operator==(const Insets&) const = default;

  float left = 0, top = 0, right = 0, bottom = 0;
};

template <>
struct FieldKind<Anchors> {
  static void Read(Anchors& anchors, const Json& json, FieldReader&);
  static Json Write(const Anchors& anchors, const FieldWriter&);
};

template <>
struct FieldKind<Insets> {
  static void Read(Insets& insets, const Json& json, FieldReader&);
  static Json Write(const Insets& insets, const FieldWriter&);
};

}  // namespace Qel
