/*
 * Measures one straight piece of a route and draws it as two stretched images, the front one
 * filled by the share covered. UIProgressLine keeps a LineInfo for the scaled length, so SetLine
 * must run before progress by distance means anything.
 */
#include "battle/hud/match/UIProgressLine.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/FillableGraphic.h"

namespace Qel {

namespace {
const Registered<UIProgressLine> registered;
}

float LineInfo::SetLine(Vec2 from, Vec2 to, float scaleRate) {
  start = from * scaleRate;
  end = to * scaleRate;
  return distance = glm::distance(start, end);
}

Vec2 LineInfo::GetPositionByDistance(float along) const {
  // Two equal points give a length of 0, which must not be divided by.
  return distance > 0 ? Lerp(start, end, Clamp01(along / distance)) : start;
}

void UIProgressLine::Fields(FieldVisitor& f) {
  f("frontImage", frontImage);
  f("backImage", backImage);
}

float UIProgressLine::SetLine(Vec2 start, Vec2 end, float scaleRate) {
  line.SetLine(start, end, scaleRate);
  // The unscaled points will do here, as a positive scale leaves the angle unchanged.
  const Vec2 way = end - start;
  for (const Ref<FillableGraphic>& image : {frontImage, backImage}) {
    image->Rectangle().SetSize(0, line.distance);
    image->object->SetLocalRotation(FromEuler({0, 0, Degrees(std::atan2(way.y, way.x))}));
  }
  SetProgress(0);
  return line.distance;
}

void UIProgressLine::SetProgress(float rate) const { frontImage->SetFillAmount(rate); }

void UIProgressLine::SetProgressByDistance(float along) const {
  SetProgress(line.distance > 0 ? along / line.distance : 0);
}

}  // namespace Qel
