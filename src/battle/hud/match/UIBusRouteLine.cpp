#include "battle/hud/match/UIBusRouteLine.h"

#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/RectTransform.h"

namespace Qel {

namespace {

const Registered<UIBusMarker> busMarkerClass;
const Registered<UIBusRouteLine> routeLineClass;

float LengthOf(std::span<const Vec2> path) {
  float length = 0;
  for (size_t i = 1; i < path.size(); ++i) length += glm::distance(path[i - 1], path[i]);
  return length;
}

Ref<SceneObject> ShowCopyOf(SceneObject& original) {
  const Ref<SceneObject> copy = Instantiate(original, original.Parent());
  copy->SetActive(true);
  return copy;
}

}  // namespace

void UIBusMarker::Fields(FieldVisitor& f) {
  f("peopleCount", peopleCount.text);
  f("rider", rider.image);
}

void UIBusRouteLine::Fields(FieldVisitor& f) {
  f("lineTemplate", lineTemplate);
  f("start", start);
  f("goal", goal);
  f("ownBusTemplate", ownBusTemplate);
  f("otherBusTemplate", otherBusTemplate);
}

Vec2 UIBusRouteLine::PointAlong(std::span<const Vec2> path, float progress) {
  float left = LengthOf(path) * Clamp01(progress);
  for (size_t i = 1; i < path.size(); ++i) {
    const float leg = glm::distance(path[i - 1], path[i]);
    if (left < leg) return Lerp(path[i - 1], path[i], left / leg);
    left -= leg;
  }
  return path.back();
}

void UIBusRouteLine::AddRoute(std::vector<Vec2> path, bool isViewed, const std::string& facePath, const Quat& upright) {
  if (path.empty()) path.emplace_back();
  Bus& bus = buses.emplace_back(Bus{.path = std::move(path)});
  bus.marker = ShowCopyOf(isViewed ? *ownBusTemplate : *otherBusTemplate)->Get<UIBusMarker>();
  bus.marker->object->SetLocalRotation(upright);
  facePath.empty() ? bus.marker->rider.Clear() : bus.marker->rider.Load(facePath);
  if (!isViewed) return;
  DrawPath(bus);
  start->SetLocalPose({bus.path.front(), 0}, upright);
  goal->SetLocalPose({bus.path.back(), 0}, upright);
}

void UIBusRouteLine::DrawPath(Bus& bus) {
  for (size_t i = 1; i < bus.path.size(); ++i) {
    const Vec2 leg = bus.path[i] - bus.path[i - 1];
    const Ref<SceneObject> line = ShowCopyOf(*lineTemplate);
    RectTransform::Of(*line).SetSize(0, glm::length(leg));
    line->SetLocalPose({bus.path[i - 1], 0}, FromEuler({0, 0, glm::degrees(std::atan2(leg.y, leg.x))}));
    bus.lines.push_back(line->Child(0)->Get<FillableGraphic>());
  }
}

void UIBusRouteLine::SetProgress(size_t routeIndex, float progress, int32_t passengerCount) {
  Bus& bus = buses.at(routeIndex);
  bus.marker->object->SetLocalPosition({PointAlong(bus.path, progress), 0});
  bus.marker->peopleCount.Set(passengerCount);

  float left = LengthOf(bus.path) * progress;
  for (size_t i = 0; i < bus.lines.size(); ++i) {
    const float leg = glm::distance(bus.path[i], bus.path[i + 1]);
    bus.lines[i]->SetFillAmount(left / leg);
    left -= leg;
  }
}

}  // namespace Qel
