/*
 * Lays stripes, dots or rays over an area as coloured triangles. Pattern::AddTo makes a
 * short-lived PatternDrawer, whose constants turn the settings into a grid around the area's
 * centre, and picks one of its methods. Stripes and rays get their soft edges from geometry, dots
 * from disc pictures kept in the atlas. What is drawn may reach past the area, so the caller has
 * to cut it.
 */
#include "engine/ui/graphics/Pattern.h"

#include "engine/fields/Fields.h"
#include "engine/ui/canvas/Atlas.h"

namespace Qel {
namespace {

constexpr float RadiusStepsPerPixel = 8;
constexpr float MostRepeats = 100;  // from the middle outwards

const Atlas::Entry& Disc(float pixelRadius) {
  // Radii are rounded down to eighths of a pixel, so that dots of nearly the same size share a
  // picture: 3.3 becomes 26 steps, which is 3.25.
  const int steps = static_cast<int>(pixelRadius * RadiusStepsPerPixel);
  return Atlas::I()->Find({*Atlas::I(), 0, steps, 0}, [radius = steps / RadiusStepsPerPixel] {
    const int half = static_cast<int>(radius) + 2;
    Image image = Image::Filled(Vec2Int(2 * half), {});
    for (int y = 0; y < image.size.y; ++y) {
      for (int x = 0; x < image.size.x; ++x) {
        const float depth = radius - glm::length(Vec2(x - half, y - half) + 0.5f);
        // The edge fades over one pixel. The radius caps the opacity, so a dot smaller than a
        // pixel gets fainter instead of staying a full pixel.
        image.At(x, y) = Color32::From(Color().WithAlpha(std::min(depth + 0.5f, radius)));
      }
    }
    return Atlas::Picture{image, Vec2Int(-half)};
  });
}

// Draws a pattern on one area. Its steps are counted from the area's centre, along the pattern's angle and across it.
class PatternDrawer {
 public:
  PatternDrawer(const Pattern& pattern, const Rect& area, float pixelsPerUnit, UiMesh& mesh)
      : mesh(mesh), pattern(pattern), area(area), pixel(1 / pixelsPerUnit) {}

  void AddStripes() {
    for (int step = -repeats; step <= repeats; ++step) {
      const Vec2 middle = area.Center() + across * (step * spacing);
      const Vec2 half = across * (ThicknessAt(middle) * spacing / 2);
      const Vec2 end = along * reach;
      // Thinner stripes would have no inside left once AddSmooth takes half a pixel from either
      // side.
      if (glm::length(half) * 2 < pixel) continue;
      AddSmooth({middle - end - half, middle + end - half, middle + end + half, middle - end + half});
    }
  }

  void AddDots() {
    const Rect around = Rect::MinMax(area.Min() - spacing, area.Max() + spacing);
    for (int row = -repeats; row <= repeats; ++row) {
      for (int column = -repeats; column <= repeats; ++column) {
        const Vec2 middle = area.Center() + along * (column * spacing) + across * (row * spacing);
        const float radius = around.Contains(middle) ? ThicknessAt(middle) * spacing / 2 : 0;
        // Such a dot would round down to a radius of zero steps.
        if (radius * RadiusStepsPerPixel < pixel) continue;
        const Atlas::Entry& disc = Disc(radius / pixel);
        mesh.AddQuad(Rect::MinMax(middle + disc.pixels.Min() * pixel, middle + disc.pixels.Max() * pixel),
                     pattern.color, disc.uv);
      }
    }
  }

  void AddRays() {
    const float count = std::clamp(std::round(360 / pattern.spacing), 3.0f, MostRepeats);
    for (int ray = 0; ray < count; ++ray) {
      const auto tip = [&](float share) {
        // With three rays of full thickness a ray spans 120 degrees, and the line between its tips
        // passes at half their distance. Twice the reach therefore still covers the corners.
        return area.Center() + DirectionAt(pattern.angle + (ray + share) * 360 / count) * (2 * reach);
      };
      AddSmooth({area.Center(), tip(0), tip(pattern.thickness)});
    }
  }

 private:
  float ThicknessAt(Vec2 point) const {
    return Lerp(pattern.thickness, pattern.fadeTo.value_or(pattern.thickness),
                ShareAlong(area, pattern.fadeAngle, point));
  }

  void AddSmooth(const Polygon& polygon) {
    // The edge fades from half a pixel inside the true outline to half a pixel outside it, so the
    // visible thickness stays the same.
    const Polygon inner = Shrunk(polygon, pixel / 2);
    mesh.AddRing(Shrunk(polygon, -pixel / 2), pattern.color.WithAlpha(0), inner, pattern.color);
    mesh.AddConvex(inner, pattern.color);
  }

  UiMesh& mesh;
  const Pattern& pattern;
  const Rect area;
  const float pixel;
  // These are initialised in the order of their declaration, and each may use those above it;
  // don't reorder them.
  const Vec2 along = DirectionAt(pattern.angle);
  const Vec2 across{-along.y, along.x};
  const float reach = glm::length(area.Size()) / 2;
  // The lower limits keep `repeats` at about a hundred and the divisor above zero. A reach of 500
  // with a spacing of 2 is drawn with 5.
  const float spacing = std::max({pattern.spacing, reach / MostRepeats, pixel});
  const int repeats = static_cast<int>(reach / spacing) + 1;
};

}  // namespace

void Pattern::Fields(FieldVisitor& f) {
  f("kind", kind);
  f("color", color);
  f("spacing", spacing);
  f("thickness", thickness);
  f("fadeTo", fadeTo);
  f("fadeAngle", fadeAngle);
  f("angle", angle);
}

void Pattern::AddTo(UiMesh& mesh, const Rect& area, float pixelsPerUnit) const {
  PatternDrawer drawer(*this, area, pixelsPerUnit, mesh);
  switch (kind) {
    case Kind::Stripes: drawer.AddStripes(); break;
    case Kind::Dots: drawer.AddDots(); break;
    case Kind::Rays: drawer.AddRays(); break;
  }
}

float ShareAlong(const Rect& area, float degrees, Vec2 point) {
  const Vec2 direction = DirectionAt(degrees);
  // Half the area's extent along the direction. At -90 degrees a 200 by 100 area gives 50, with 0
  // at the top edge and 1 at the bottom.
  const float half = glm::dot(glm::abs(direction), area.Size()) / 2;
  return InverseLerp(-half, half, glm::dot(point - area.Center(), direction));
}

}  // namespace Qel
