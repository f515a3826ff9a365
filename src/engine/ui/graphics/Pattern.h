#pragma once

#include "engine/ui/canvas/UiMesh.h"

namespace Qel {

class FieldVisitor;

// Stripes, halftone dots or a sunburst on a Shape.
struct Pattern {
  enum class Kind { Stripes, Dots, Rays };

  void Fields(FieldVisitor& f);
  // Covers at least `area`.
  void AddTo(UiMesh& mesh, const Rect& area, float pixelsPerUnit) const;

  Kind kind = Kind::Stripes;
  Color color{0, 0, 0, 0.15f};
  float spacing = 24;           // for rays, in degrees
  float thickness = 0.5f;       // as a share of the spacing
  std::optional<float> fadeTo;  // the thickness at the far end of `fadeAngle`
  float fadeAngle = -90;
  float angle = 45;
};

// Where `point` lies in `area` along the direction at this angle, from 0 to 1.
float ShareAlong(const Rect& area, float degrees, Vec2 point);

}  // namespace Qel
