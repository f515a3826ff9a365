/*
 * Draws a panel from nested contours of one outline at different insets. BuildWhole adds the
 * layers from back to front: shadow, inside, pattern, outline. Contour gives the same number of
 * corners at every inset, so that AddRing can join two of them corner by corner; smooth edges are
 * rings one pixel wide that fade to clear. It uses no texture of its own and returns null.
 */
#include "engine/ui/graphics/Shape.h"

namespace Qel {
namespace {

const Registered<Shape> registered;

// Anticlockwise from the lower left: each corner's direction from the centre, and its member of CornerSizes.
struct Corner {
  Vec2 outwards;
  int sizeIndex;
  float firstAngle;
};
constexpr Corner Corners[] = {{{-1, -1}, 3, 180}, {{1, -1}, 2, 270}, {{1, 1}, 1, 0}, {{-1, 1}, 0, 90}};

float SizeAt(const Corner& corner, const CornerSizes& corners, const Rect& rect) {
  // No corner exceeds half the shorter side: a radius of 999 on a 200 by 40 panel becomes 20,
  // which makes a pill.
  return std::clamp(corners.sizes[corner.sizeIndex], 0.0f, std::max(std::min(rect.width, rect.height) / 2, 0.0f));
}

}  // namespace

void Shape::Fields(FieldVisitor& f) {
  FillableGraphic::Fields(f);
  f("radius", radius);
  f("cut", cut);
  f("points", points);
  f("spikes", spikes);
  f("spikeDepth", spikeDepth);
  f("skew", skew);
  f("gradient", gradient);
  f("gradientAngle", gradientAngle);
  f("outline", outline);
  f("shadow", shadow);
  f("pattern", pattern);
}

Polygon Shape::RoundedContour(const Rect& rect, float inset) const {
  Polygon contour;
  for (const Corner& corner : Corners) {
    const float size = SizeAt(corner, radius, rect);
    // This depends on the size and not on the inset, or the rings between two contours would not
    // match. A size of 16 gives 4 segments and 5 points.
    const int segments = static_cast<int>(std::ceil(std::sqrt(size)));  // keeps within a third of a unit of the circle
    // An inset beyond the corner's size moves the centre inwards instead, and the arc shrinks to
    // several points in one place: a sharp corner.
    const Vec2 center = rect.Center() + corner.outwards * glm::max(rect.Size() / 2.0f - std::max(size, inset), 0.0f);
    for (int i = 0; i <= segments; ++i) {
      const Vec2 way = segments > 0 ? DirectionAt(corner.firstAngle + 90.0f * i / segments) : corner.outwards;
      contour.push_back(center + way * std::max(size - inset, 0.0f));
    }
  }
  return contour;
}

Polygon Shape::StraightContour(const Rect& rect) const {
  Polygon contour;
  for (const Vec2& point : points) contour.push_back(rect.Min() + rect.Size() * point);
  for (int i = 0; i < 2 * spikes; ++i) {
    // Outer and inner corners take turns, from the top. Five spikes make ten corners 36 degrees
    // apart, at 0.5 and, with a depth of 0.25, at 0.375 of the size.
    const float length = i % 2 == 0 ? 0.5f : (1 - spikeDepth) / 2;
    contour.push_back(rect.Center() + DirectionAt(90 + 180.0f * i / spikes) * rect.Size() * length);
  }
  if (!contour.empty()) return contour;

  for (const Corner& corner : Corners) {
    const Vec2 tip = rect.Center() + corner.outwards * rect.Size() / 2.0f;
    const float size = SizeAt(corner, cut, rect);
    for (const float angle : {corner.firstAngle + 90, corner.firstAngle}) {
      const Vec2 point = tip - glm::round(DirectionAt(angle)) * size;
      // An uncut corner gives its tip twice, and cuts that meet share a point. Keeping one of them
      // avoids sides without length: a square of 40 with cuts of 20 becomes a diamond of four
      // points.
      if (contour.empty() || (point != contour.back() && point != contour.front())) contour.push_back(point);
    }
  }
  return contour;
}

Polygon Shape::Contour(float inset) const {
  const Rect rect = Rectangle().LocalRect();
  const bool isRounded = radius.sizes != Vec4();
  Polygon contour = isRounded ? RoundedContour(rect, inset) : StraightContour(rect);
  const float lean = std::tan(Radians(skew));
  for (Vec2& point : contour) point.x += (point.y - rect.Center().y) * lean;
  // The rounded contour had its inset before the lean; the straight one gets it here, measured
  // from the leaning sides.
  return isRounded ? contour : Shrunk(contour, inset);
}

void Shape::AddArea(UiMesh& mesh, const Polygon& contour, const Color& paint) const {
  // A box stays convex with round or cut corners and when it leans; free points and spikes may
  // not.
  if (IsBox()) {
    mesh.AddConvex(contour, paint);
  } else {
    mesh.AddFan(contour, paint);
  }
}

void Shape::AddShadow(UiMesh& mesh, float halfPixel) const {
  const Polygon edge = Contour(halfPixel);
  mesh.AddRing(Contour(-halfPixel), shadow->color.WithAlpha(0), edge, shadow->color);

  // The middle of a large panel's shadow is hidden, and its pixels cost as much as the panel's.
  constexpr float WorthLeavingOut = 6;
  const Vec2 size = Rectangle().Size();
  // How far in from its edge the shadow can show. With an offset of length 5, no outline, no skew
  // and a half pixel of 0.5 this is 6, so the middle is left out if the shorter side is above 36.
  const float seen =
      glm::length(shadow->offset) / std::cos(Radians(skew)) + (outline ? outline->width : 0) + 2 * halfPixel;
  const bool isCovered = GetColor().a >= 1 && (!gradient || gradient->a >= 1);
  if (isCovered && IsBox() && std::min(size.x, size.y) > WorthLeavingOut * seen) {
    mesh.AddRing(edge, shadow->color, Contour(seen), shadow->color);
  } else {
    AddArea(mesh, edge, shadow->color);
  }
  // This moves whatever the mesh holds, so the shadow has to be added before the other layers.
  for (UiVertex& vertex : mesh.vertices) vertex.position += shadow->offset;
}

void Shape::AddInside(UiMesh& mesh, float halfPixel) const {
  const size_t first = mesh.vertices.size();
  const Color paint = gradient ? Color() : GetColor();
  // Under an outline it needs no smooth edge of its own.
  const Polygon edge = Contour(outline ? std::max(outline->width - halfPixel, halfPixel) : halfPixel);
  if (!outline) mesh.AddRing(Contour(-halfPixel), paint.WithAlpha(0), edge, paint);
  AddArea(mesh, edge, paint);
  if (!gradient) return;
  const Rect rect = Rectangle().LocalRect();
  // Starts at `first`, so that the shadow keeps its colour. The product keeps the alpha of the
  // smooth edge.
  for (UiVertex& vertex : std::span(mesh.vertices).subspan(first)) {
    const Color there = Lerp(GetColor(), *gradient, ShareAlong(rect, gradientAngle, vertex.position));
    vertex.color = Color32::From(there * vertex.color.ToColor());
  }
}

Texture* Shape::BuildWhole(UiMesh& mesh, float pixelsPerUnit) {
  const float halfPixel = 0.5f / pixelsPerUnit;
  if (shadow) AddShadow(mesh, halfPixel);
  // A gradient may begin fully clear and still show further on.
  if (GetColor().a > 0 || gradient) AddInside(mesh, halfPixel);
  if (pattern) {
    const Polygon inside = Inside();
    static UiMesh woven;  // it keeps its memory for the next time
    woven.Clear();
    pattern->AddTo(woven, BoundsOf(inside), pixelsPerUnit);
    woven.KeepInside(inside);
    mesh.Append(woven);
  }
  if (outline) {
    const Color clear = outline->color.WithAlpha(0);
    // With a width of 4 and a half pixel of 0.5 the outline fades in from -0.5 to 0.5, is solid to
    // 3.5 and fades out to 4.5. It comes last and so covers the pattern's hard cut, which lies at
    // 4.
    const float innerInset = std::max(outline->width - halfPixel, halfPixel);
    const Polygon outer = Contour(halfPixel);
    const Polygon inner = Contour(innerInset);
    mesh.AddRing(Contour(-halfPixel), clear, outer, outline->color);
    mesh.AddRing(outer, outline->color, inner, outline->color);
    mesh.AddRing(inner, outline->color, Contour(innerInset + 2 * halfPixel), clear);
  }
  return nullptr;
}

}  // namespace Qel
