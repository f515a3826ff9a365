#pragma once

#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Pattern.h"

namespace Qel {

// The sizes of a Shape's corners. Written as one number, or as [topLeft, topRight, bottomRight, bottomLeft].
struct CornerSizes {
  Vec4 sizes;
};
template <>
struct FieldKind<CornerSizes> {
  static void Read(CornerSizes& corners, const Json& json, FieldReader&) {
    corners.sizes = json.IsNumber() ? Vec4(json.AsFloat()) : ValueFromJson<Vec4>(json);
  }
  static Json Write(const CornerSizes& corners, const FieldWriter&) { return ValueToJson(corners.sizes); }
};

// A panel, a badge or a bar that needs no picture: triangles with smooth edges, sharp at every size. Its colour is
// that of its inside; the outline lies within its rectangle.
class Shape : public FillableGraphic {
 public:
  void Fields(FieldVisitor& f) override;

  void SetOutline(const std::optional<Outline>& newOutline) { Restyle(outline, newOutline); }
  void SetShadow(const std::optional<DropShadow>& newShadow) { Restyle(shadow, newShadow); }
  // The edge of what the outline leaves.
  Polygon Inside() const { return Contour(outline ? outline->width : 0); }

 private:
  Texture* BuildWhole(UiMesh& mesh, float pixelsPerUnit) override;
  void AddShadow(UiMesh& mesh, float halfPixel) const;
  void AddInside(UiMesh& mesh, float halfPixel) const;
  void AddArea(UiMesh& mesh, const Polygon& contour, const Color& paint) const;
  bool IsBox() const { return points.empty() && spikes == 0; }
  // It has as many corners whatever the inset.
  Polygon Contour(float inset) const;
  Polygon RoundedContour(const Rect& rect, float inset) const;
  Polygon StraightContour(const Rect& rect) const;

  CornerSizes radius;        // a large one makes a pill, or a circle
  CornerSizes cut;           // straight corners in place of round ones
  std::vector<Vec2> points;  // or any corners, anticlockwise, in shares of the rectangle
  int spikes = 0;            // or a burst with so many points
  float spikeDepth = 0.25f;
  float skew = 0;  // degrees by which it leans to the right, about its middle

  std::optional<Color> gradient;  // the colour at the far end of the angle
  float gradientAngle = -90;
  std::optional<Outline> outline;
  std::optional<DropShadow> shadow;
  std::optional<Pattern> pattern;  // on a convex shape
};

}  // namespace Qel
