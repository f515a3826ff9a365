#include "render/indicators/FxNavigationLine.h"

#include "engine/effects/LineRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"

namespace Qel {
namespace {

const Registered<FxNavigationLine> registered;

// A path of a single point loses to every other.
float LengthOf(const std::vector<Vec3>& corners) {
  float length = corners.size() < 2 ? std::numeric_limits<float>::max() : 0;
  for (size_t i = 1; i < corners.size(); ++i) length += glm::distance(corners[i - 1], corners[i]);
  return length;
}

}  // namespace

void FxNavigationLine::Fields(FieldVisitor& f) {
  f("lineRenderer", lineRenderer);
  f("iconStart", iconStart);
  f("iconEnd", iconEnd);
  f("linePositionOffset", linePositionOffset);
  f("navMeshQueryNodeCapacity", navMeshQueryNodeCapacity);
}

void FxNavigationLine::LateStep() {
  if (searches.empty()) {
    CollectGoals();
    if (object->Position() != searchedFrom || goals != searchedGoals) StartSearches();
  } else if (std::ranges::all_of(searches, &Task<Path>::IsDone)) {
    TakeShortestPath();
  }
  if (corners.empty()) return TurnOff();
  corners.front() = object->Position() + Offset();
  TurnOn(corners);
}

void FxNavigationLine::CollectGoals() {
  goals.clear();
  for (const Ref<SceneObject>& goal : state == State::Bank ? std::span(banks) : std::span(&target, 1)) {
    if (goal) goals.push_back(goal->Position());
  }
}

void FxNavigationLine::StartSearches() {
  searchedFrom = object->Position();
  searchedGoals = goals;
  for (const Vec3& goal : goals) searches.push_back(Navigation::FindPath(searchedFrom, goal, navMeshQueryNodeCapacity));
}

void FxNavigationLine::TakeShortestPath() {
  corners.clear();
  for (const Task<Path>& search : searches) {
    if (search.HasFailed()) continue;
    Path path = search.Result();
    if (corners.empty() || LengthOf(path.corners) < LengthOf(corners)) corners = std::move(path.corners);
  }
  searches.clear();
  const Vec3 offset = Offset();
  for (Vec3& corner : corners) corner += offset;
}

Vec3 FxNavigationLine::Offset() const {
  const Ref<Camera> camera = Camera::Main();
  return linePositionOffset + (camera ? camera->object->Rotation() : Quat()) * linePositionOffsetView;
}

void FxNavigationLine::TurnOn(std::span<const Vec3> positions) {
  if (positions.empty()) return TurnOff();
  lineRenderer->points.assign(positions.begin(), positions.end());
  iconStart->SetActive(true);
  iconStart->SetPosition(positions.front());
  iconEnd->SetActive(true);
  iconEnd->SetPosition(positions.back());
}

void FxNavigationLine::TurnOff() {
  lineRenderer->points.clear();
  iconStart->SetActive(false);
  iconEnd->SetActive(false);
}

// The next goal may lie elsewhere, so the old path must not show again.
void FxNavigationLine::OnDisable() {
  for (Task<Path>& search : searches) search.Cancel();
  searches.clear();
  searchedGoals.clear();
  corners.clear();
}

}  // namespace Qel
