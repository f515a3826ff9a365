#pragma once

#include <span>
#include <vector>

#include "engine/navigation/Navigation.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class LineRenderer;

// A guide line on the ground, from its object along the navigation mesh to the nearest goal. Paths are searched on
// the pool; the last one stays drawn meanwhile. The template is "Fx/battle_common/fx_navigation_line_personal".
class FxNavigationLine : public Component {
 public:
  enum class State { Personal, Bank };

  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  void ChangeState(State next) { state = next; }
  // The points that are drawn; none if no goal can be reached.
  std::span<const Vec3> Corners() const { return corners; }
  void TurnOn(std::span<const Vec3> positions);
  void TurnOff();

  State state = State::Personal;
  Ref<SceneObject> target;              // the goal in the state Personal
  std::vector<Ref<SceneObject>> banks;  // the goals in the state Bank
  int index = 0;                        // its number among several lines
  Vec3 linePositionOffsetView;          // added to every point, along the main camera's axes

 private:
  void OnDisable() override;
  void CollectGoals();
  void StartSearches();
  void TakeShortestPath();
  Vec3 Offset() const;

  Ref<LineRenderer> lineRenderer;
  Ref<SceneObject> iconStart;
  Ref<SceneObject> iconEnd;
  Vec3 linePositionOffset;
  int navMeshQueryNodeCapacity = 512;

  std::vector<Vec3> goals;
  std::vector<Task<Path>> searches;  // those that are running, one for each goal
  Vec3 searchedFrom;
  std::vector<Vec3> searchedGoals;
  std::vector<Vec3> corners;
};

}  // namespace Qel
