/*
 * Draws a guide line from its object to the nearest reachable goal. Each late step gathers the
 * goals, then either starts one search per goal or waits for the running ones, and afterwards
 * draws the best path found so far. A new batch starts only when the previous one has finished, so
 * movement during a search is picked up by the next batch. The stored corners already contain the
 * offset and are what gets drawn.
 */
#include "render/indicators/FxNavigationLine.h"

#include "engine/effects/LineRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"

namespace Qel {
namespace {

const Registered<FxNavigationLine> registered;

// A path of a single point loses to every other.
float LengthOf(std::span<const Vec3> corners) {
  // The corners (0,0,0), (3,0,4) and (3,0,10) give 5 + 6 = 11.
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
  f("samplePositionMaxDirection", samplePositionMaxDirection);
  f("navMeshUpdateIteration", navMeshUpdateIteration);
  f("navMeshQueryNodeCapacity", navMeshQueryNodeCapacity);
}

// The results are taken only when every search of the batch is done, because the lengths must be
// compared with each other.
void FxNavigationLine::LateStep() {
  CollectTargetCandidates();
  if (jobRunningState != JobRunningState::Update) {
    if (!targetCandidates.empty() && IsSearchDue()) StartSearches();
  } else if (std::ranges::all_of(navMeshRequests, &Task<Path>::IsDone, &NavMeshQueryRequest::query)) {
    TakeShortestPath();
  }
  if (!PathExists()) return TurnOff();
  // Only the first point follows the object in each frame. The others keep the place and offset
  // they got when the path was taken.
  corners.front() = object->Position() + Offset();
  TurnOn(corners);
}

void FxNavigationLine::CollectTargetCandidates() {
  targetCandidates.clear();
  for (const Ref<SceneObject>& goal : state == State::Bank ? std::span(banks) : std::span(&target, 1)) {
    if (goal) targetCandidates.push_back(goal);
  }
}

// Goals are compared with requests in order, and a different count also makes a search due. After
// OnDisable there are no requests, so any goal starts a new search even if nothing has moved.
bool FxNavigationLine::IsSearchDue() const {
  const auto isSearched = [](const Ref<SceneObject>& goal, const NavMeshQueryRequest& request) {
    return goal->Position() == request.endPosition;
  };
  return object->Position() != startPosition || state != startState ||
         !std::ranges::equal(targetCandidates, navMeshRequests, isSearched);
}

void FxNavigationLine::StartSearches() {
  const Navigation::SearchLimits limits{.nodeCapacity = navMeshQueryNodeCapacity,
                                        .endTolerance = Vec3(samplePositionMaxDirection),
                                        .iterationsInAFrame = navMeshUpdateIteration};
  // Kept for IsSearchDue, which compares later positions with the place where this batch began.
  startPosition = object->Position();
  startState = state;
  navMeshRequests.clear();
  for (const Ref<SceneObject>& goal : targetCandidates) {
    navMeshRequests.push_back({goal->Position(), Navigation::FindPath(startPosition, goal->Position(), limits)});
  }
  jobRunningState = JobRunningState::Update;
}

void FxNavigationLine::TakeShortestPath() {
  jobRunningState = JobRunningState::Complete;
  corners.clear();
  for (const NavMeshQueryRequest& request : navMeshRequests) {
    if (request.query.HasFailed()) continue;
    Path path = request.query.Result();
    // The first successful path is taken whatever its length, and on a tie the earlier goal stays.
    // If all searches fail, the corners remain empty and LateStep turns the line off.
    if (corners.empty() || LengthOf(path.corners) < LengthOf(corners)) corners = std::move(path.corners);
  }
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
  for (NavMeshQueryRequest& request : navMeshRequests) request.query.Cancel();
  navMeshRequests.clear();
  jobRunningState = JobRunningState::None;
  corners.clear();
}

}  // namespace Qel
