#pragma once

#include <span>
#include <vector>

#include "engine/navigation/Navigation.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class LineRenderer;

// A guide line on the ground, from its object along the navigation mesh to the nearest goal. Paths are searched on the
// thread pool, and the last path stays visible meanwhile. The template is
// "Fx/battle_common/fx_navigation_line_personal".
class FxNavigationLine : public Component {
 public:
  enum class State { Personal, Bank };

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  void ChangeState(State next) { state = next; }
  // The points that are drawn; none if no goal can be reached.
  std::span<const Vec3> Corners() const { return corners; }
  bool PathExists() const { return !corners.empty(); }
  void TurnOn(std::span<const Vec3> positions);
  void TurnOff();

  State state = State::Personal;
  Ref<SceneObject> target;              // the goal in the state Personal
  std::vector<Ref<SceneObject>> banks;  // the goals in the state Bank
  int index = 0;                        // its number among several lines
  Vec3 linePositionOffsetView;          // added to every point, along the main camera's axes

 private:
  enum class JobRunningState { None, Update, Complete };

  // The search for one goal.
  struct NavMeshQueryRequest {
    Vec3 endPosition;
    Task<Path> query;
  };

  void OnDisable() override;
  void CollectTargetCandidates();
  bool IsSearchDue() const;
  void StartSearches();
  void TakeShortestPath();
  Vec3 Offset() const;

  Ref<LineRenderer> lineRenderer;
  Ref<SceneObject> iconStart;
  Ref<SceneObject> iconEnd;
  Vec3 linePositionOffset;
  float samplePositionMaxDirection = 2;  // how far from the mesh the two ends may lie, along each axis
  int navMeshUpdateIteration = 256;      // of each search, in one frame
  int navMeshQueryNodeCapacity = 512;

  std::vector<Ref<SceneObject>> targetCandidates;
  std::vector<NavMeshQueryRequest> navMeshRequests;
  JobRunningState jobRunningState = JobRunningState::None;
  Vec3 startPosition;  // these two belong to the latest search
  State startState = State::Personal;
  RecycledVector<Vec3> corners;
};

}  // namespace Qel
