#pragma once

#include "engine/gpu/Device.h"
#include "engine/ui/canvas/Polygon.h"

namespace Qel {

struct UiVertex {
  static VertexLayout Layout();

  Vec2 position;
  Color32 color;
  Vec2 uv;  // (0, 0) of the atlas is plain white
};

// The triangles of a graphic.
struct UiMesh {
  bool IsEmpty() const { return indices.empty(); }
  void Clear();
  void Append(const UiMesh& other);

  void AddQuad(const Rect& rect, const Color& color, const Rect& uv = {});
  // Fills the polygon with a few large triangles, because long thin ones are expensive in software rendering.
  void AddConvex(const Polygon& polygon, const Color& color);
  // Fills a polygon all of whose corners can be seen from its middle.
  void AddFan(const Polygon& polygon, const Color& color);
  // Fills the band between two polygons with as many corners.
  void AddRing(const Polygon& outer, const Color& outerColor, const Polygon& inner, const Color& innerColor);

  // Cuts away what lies to the right of the line.
  void KeepLeftOf(Vec2 from, Vec2 to);
  void KeepInside(const Polygon& convex);

  // The runs of triangles of plain colour that cover at least this area each.
  void AppendPlainRuns(float leastArea, std::vector<IndexRange>& runs) const;

  RecycledVector<UiVertex> vertices;
  RecycledVector<uint32_t> indices;

 private:
  uint32_t AddCorners(const Polygon& polygon, const Color& color);
  uint32_t AddBetween(uint32_t from, uint32_t to, float factor);
};

}  // namespace Qel
