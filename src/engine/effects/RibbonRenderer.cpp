/*
 * Turns a path of points, supplied by a derived class, into a band in world space. Submit first
 * measures the path, then sets each point's width and colour by its share of the length.
 * WorldBounds walks the same points, and both skip those that aren't finite.
 */
#include "engine/effects/RibbonRenderer.h"

#include "engine/effects/LargestKey.h"
#include "engine/fields/Fields.h"
#include "engine/render/CameraFrame.h"

namespace Qel {

void RibbonRenderer::Fields(FieldVisitor& f) {
  Renderer::Fields(f);
  f("widthMultiplier", widthMultiplier);
  f("width", width);
  f("color", color);
  f("facing", facing);
  f("tileLength", tileLength);
}

Bounds RibbonRenderer::WorldBounds() const {
  std::optional<Bounds> bounds;
  for (size_t i = 0, size = PathSize(); i < size; ++i) {
    if (const Vec3 point = PathPoint(i); IsFinite(point)) (bounds ? *bounds : bounds.emplace(point)).Encapsulate(point);
  }
  if (!bounds) return {object->Position()};
  bounds->extents += std::abs(widthMultiplier) * LargestKey(width);
  return *bounds;
}

void RibbonRenderer::Submit(const CameraFrame& frame, DrawList& list) {
  ribbon.clear();
  float length = 0;
  for (size_t i = 0, size = PathSize(); i < size; ++i) {
    const Vec3 point = PathPoint(i);
    if (!IsFinite(point)) continue;
    if (!ribbon.empty()) length += glm::distance(ribbon.back().position, point);
    ribbon.push_back({.position = point, .u = length});
  }
  // The shares divide by the length, so a single point or a path that never leaves its place draws
  // nothing.
  if (length == 0) return;
  for (RibbonPoint& point : ribbon) {
    const float share = point.u / length;
    point.width = widthMultiplier * width.Evaluate(share);
    point.color = color.Evaluate(share);
    // With a tileLength of 2, a point 5 metres along gets 2.5.
    point.u = tileLength > 0 ? point.u / tileLength : share;
  }
  mesh.Clear();
  mesh.AddRibbon(ribbon, facing == RibbonFacing::Camera ? frame.Eye() : Vec4(-object->Forward(), 0));
  mesh.Submit(list, MaterialAt(0));
}

}  // namespace Qel
