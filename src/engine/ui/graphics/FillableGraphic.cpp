/*
 * Builds the whole mesh through BuildWhole, then cuts away what the fill amount leaves out. Bars
 * lose one side at a straight line, fans are put together from two wedges. The cuts work on
 * finished triangles, so shadows and outlines are cut along with the rest.
 */
#include "engine/ui/graphics/FillableGraphic.h"

namespace Qel {

void FillableGraphic::Fields(FieldVisitor& f) {
  Graphic::Fields(f);
  f("fill", fill);
  f("fillAmount", fillAmount);
}

Texture* FillableGraphic::BuildMesh(UiMesh& mesh, float pixelsPerUnit) {
  const Vec2 size = Rectangle().Size();
  if (fillAmount <= 0 || !(size.x > 0 && size.y > 0)) return nullptr;
  Texture* used = BuildWhole(mesh, pixelsPerUnit);
  if (fillAmount >= 1) return used;
  if (fill == Fill::Clockwise || fill == Fill::Anticlockwise) {
    CutFan(mesh);
  } else {
    CutBar(mesh);
  }
  return used;
}

void FillableGraphic::CutBar(UiMesh& mesh) const {
  constexpr Vec2 Growth[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
  const Vec2 growth = Growth[static_cast<int>(fill)];
  const Rect rect = Rectangle().LocalRect();
  // At a fillAmount of 0.25 from the left, a 200 wide bar ends 50 left of its centre.
  const Vec2 tip = rect.Center() + growth * rect.Size() * (fillAmount - 0.5f);
  mesh.KeepLeftOf(tip, tip + Vec2(-growth.y, growth.x));
}

// Cuts in two halves, each of which is convex.
void FillableGraphic::CutFan(UiMesh& mesh) const {
  constexpr float Top = 90;
  const Vec2 center = Rectangle().LocalRect().Center();
  // At 0.75 each half spans 135 degrees. One wedge of 270 would not be convex, and two half-planes
  // could not cut it out.
  const float halfSweep = fillAmount * 180;
  const float start = fill == Fill::Clockwise ? Top - 2 * halfSweep : Top;
  static UiMesh whole, half;  // they keep their memory for the next time
  whole = mesh;
  mesh.Clear();
  for (const float from : {start, start + halfSweep}) {
    half = whole;
    half.KeepLeftOf(center, center + DirectionAt(from));
    half.KeepLeftOf(center + DirectionAt(from + halfSweep), center);
    mesh.Append(half);
  }
}

}  // namespace Qel
