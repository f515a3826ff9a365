/*
 * Places the bus markers on the large map and fills the main route's line as its bus moves.
 * AddMainPathLines comes first, because it stores the scale and centre offset that later
 * projections read; AddSubPathLines then sets up one further marker at a time. Both pass their
 * path to AssignRoute, which cuts it into pieces and sums their lengths, and the progress calls
 * walk those pieces by distance. curBus remembers which marker is the main one.
 */
#include "battle/hud/match/UIBusRouteLine.h"

#include "core/helpers/Vectors.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {

namespace {

const Registered<UIBusRouteLine> registered;

Color Grey(float level) { return {level, level, level, 1}; }

}  // namespace

// --- One bus ---

void UIBusRouteLine::Bus::Fields(FieldVisitor& f) {
  f("root", root);
  f("busIcon", busIcon);
  f("balloonIcon", balloonIcon);
  f("peopleIcon", peopleIcon);
  f("peopleCountText", peopleCountText.text);
  f("playerIcon", playerIcon.image);
}

// Changes tints only. Whether the marker shows at all is up to its root, which AssignRoute
// switches on.
void UIBusRouteLine::Bus::SetActive(bool active) const {
  const Color ground = Grey(active ? 1 : 0.737f);
  const Color ink = Grey(active ? 0 : 0.455f);
  busIcon->SetColor(ground);
  balloonIcon->SetColor(ground);
  peopleIcon->SetColor(ink);
  peopleCountText.text->SetColor(ink);
}

// SetLine returns the scaled length, so totalDistance is in the map's units, like the pieces it is
// later compared with.
void UIBusRouteLine::Bus::AddLine(Vec2 from, Vec2 to, float scaleRate) {
  totalDistance += lines.emplace_back().SetLine(from, to, scaleRate);
}

void UIBusRouteLine::Bus::UpdateBusPosition(float progress, float mapScaleRate, Vec2 mapCenterOffset) const {
  float left = totalDistance * progress;
  if (left <= 0) return;
  for (const LineInfo& line : lines) {
    // The last piece takes whatever is left, so a progress above 1 or a rounding error ends at the
    // goal instead of running off the list.
    if (left > line.distance && &line != &lines.back()) {
      left -= line.distance;
      continue;
    }
    // The pieces are scaled but not shifted, so the scaled offset is added here. The result
    // matches Project: (p + offset) * scale.
    const Vec2 position = line.GetPositionByDistance(left) + mapCenterOffset * mapScaleRate;
    // The icon is mirrored while the bus heads down the map. This compares with the position of
    // the previous call, so it must come before the root is moved.
    busIcon->object->SetLocalScale({position.y < root->LocalPosition().y ? -1 : 1, 1, 1});
    return root->SetLocalPosition({position, 0});
  }
}

// --- The routes ---

void UIBusRouteLine::Fields(FieldVisitor& f) {
  f("progressLineTemplate", progressLineTemplate);
  f("lineRoot", lineRoot);
  f("start", start);
  f("goal", goal);
  f("buses", buses);
}

Vec3 UIBusRouteLine::Project(const Vec3& point) const {
  return {(ToVector2XZ(point) + mapCenterOffset) * mapScaleRate, 0};
}

UIBusRouteLine::Bus* UIBusRouteLine::FindBus(int pathIndex) {
  return pathIndex >= 0 && pathIndex < std::ssize(buses) ? &buses[size_t(pathIndex)] : nullptr;
}

UIBusRouteLine::Bus* UIBusRouteLine::AssignRoute(int pathIndex, std::span<const Vec3> path,
                                                 const std::string& imagePath) {
  Bus* bus = FindBus(pathIndex);
  if (!bus || path.empty()) return nullptr;
  // A route can be assigned again: without this reset, the old pieces would stay in front and the
  // length would keep growing. A path of one point gives no pieces, and its marker rests on that
  // point.
  bus->lines.clear();
  bus->totalDistance = 0;
  for (size_t i = 1; i < path.size(); ++i) bus->AddLine(ToVector2XZ(path[i - 1]), ToVector2XZ(path[i]), mapScaleRate);
  bus->root->SetLocalPosition(Project(path.front()));
  bus->root->SetActive(true);
  bus->playerIcon.Load(imagePath);
  return bus;
}

void UIBusRouteLine::AddMainPathLines(int pathIndex, std::span<const Vec3> path, float scaleRate, Vec2 centerOffset,
                                      const std::string& imagePath) {
  // Stored before AssignRoute, which already projects with both values.
  mapScaleRate = scaleRate;
  mapCenterOffset = centerOffset;
  const Bus* bus = AssignRoute(pathIndex, path, imagePath);
  if (!bus) return;
  curBus = pathIndex;
  bus->SetActive(true);
  bus->root->SetSiblingIndex(bus->root->Parent()->ChildCount() - 1);
  start->SetLocalPosition(Project(path.front()));
  goal->SetLocalPosition(Project(path.back()));

  for (const Ref<UIProgressLine>& line : std::exchange(lines, {})) Destroy(line->object);
  for (size_t i = 1; i < path.size(); ++i) {
    const Ref<UIProgressLine> line = Instantiate(*progressLineTemplate, lineRoot)->Get<UIProgressLine>();
    line->object->SetActive(true);
    // The piece is put at its start, since SetLine only turns and stretches it from there.
    line->object->SetLocalPosition(Project(path[i - 1]));
    line->SetLine(ToVector2XZ(path[i - 1]), ToVector2XZ(path[i]), scaleRate);
    lines.push_back(line);
  }
}

void UIBusRouteLine::AddSubPathLines(int pathIndex, std::span<const Vec3> path, const std::string& imagePath) {
  if (const Bus* bus = AssignRoute(pathIndex, path, imagePath)) bus->SetActive(false);
}

void UIBusRouteLine::SetMainProgress(float rate, int32_t passengerCount) {
  const Bus* bus = FindBus(curBus);
  if (!bus) return;
  // Each piece is given what the pieces before it have left over. With pieces of 30 and 50 and a
  // rate of 0.5, the first gets 40, more than its length, and the second gets 10, a fifth of it.
  float left = bus->totalDistance * rate;
  for (const Ref<UIProgressLine>& line : lines) {
    line->SetProgressByDistance(left);
    left -= line->Distance();
  }
  SetSubProgress(curBus, rate, passengerCount);
  TurnUpright();
}

void UIBusRouteLine::SetSubProgress(int pathIndex, float progressRate, int32_t passengerCount) {
  Bus* bus = FindBus(pathIndex);
  if (!bus) return;
  bus->UpdateBusPosition(progressRate, mapScaleRate, mapCenterOffset);
  bus->SetPassengerText(passengerCount);
}

void UIBusRouteLine::SetOwnerRotationTransform(Ref<SceneObject> owner) {
  ownerTransform = owner;
  TurnUpright();
}

void UIBusRouteLine::TurnUpright() const {
  // Cancels the owner's turn: a map at 30 degrees gives icons at -30. The angle is read only when
  // this runs, so the regular SetMainProgress calls are what keep the icons upright.
  if (ownerTransform) AdjustIconRotation(-ToEuler(ownerTransform->LocalRotation()).z);
}

void UIBusRouteLine::AdjustIconRotation(float targetAngle) const {
  const Quat rotation = FromEuler({0, 0, targetAngle});
  start->SetLocalRotation(rotation);
  goal->SetLocalRotation(rotation);
  for (const Bus& bus : buses) bus.root->SetLocalRotation(rotation);
}

}  // namespace Qel
