#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

class FillableGraphic;

// A straight piece of a route, in the map's units.
struct LineInfo {
  // Takes two points in metres. Returns the length.
  float SetLine(Vec2 from, Vec2 to, float scaleRate);
  // It stops at the ends.
  Vec2 GetPositionByDistance(float along) const;

  Vec2 start;
  Vec2 end;
  float distance = 0;
};

// Draws one piece of the viewed player's bus route, and fills the part that the bus has covered. Its object stands at
// the piece's start, and its images have their pivots on the left.
class UIProgressLine final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // Takes two points in metres. Returns the length.
  float SetLine(Vec2 start, Vec2 end, float scaleRate);
  void SetProgress(float rate) const;
  void SetProgressByDistance(float along) const;
  float Distance() const { return line.distance; }

 private:
  Ref<FillableGraphic> frontImage;
  Ref<FillableGraphic> backImage;

  LineInfo line;
};

}  // namespace Qel
