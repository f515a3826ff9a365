#pragma once

#include <span>
#include <vector>

#include "battle/hud/HudParts.h"

namespace Qel {

class FillableGraphic;

// A bus's marker on the large map, with the number of its passengers and the face of one who matters to the viewer.
class UIBusMarker final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  NumberText peopleCount;
  PictureSlot rider;
};

// The buses on the large map. The viewed player's route is drawn too, and fills up as its bus goes. All points are in
// the map's units.
class UIBusRouteLine final : public Component {
 public:
  // The point at that share of a path's length. The path has a point at least.
  static Vec2 PointAlong(std::span<const Vec2> path, float progress);

  void Fields(FieldVisitor& f) override;

  // In the order of the routes. `facePath` may be empty; `upright` undoes the map's turn.
  void AddRoute(std::vector<Vec2> path, bool isViewed, const std::string& facePath, const Quat& upright);
  void SetProgress(size_t routeIndex, float progress, int32_t passengerCount);
  size_t RouteCount() const { return buses.size(); }

 private:
  struct Bus {
    std::vector<Vec2> path;
    Ref<UIBusMarker> marker;
    std::vector<Ref<FillableGraphic>> lines;  // one for each leg, or none
  };

  void DrawPath(Bus& bus);

  Ref<SceneObject> lineTemplate;  // its pivot is on its left, and its child is the covered part
  Ref<SceneObject> start;
  Ref<SceneObject> goal;
  Ref<SceneObject> ownBusTemplate;
  Ref<SceneObject> otherBusTemplate;

  std::vector<Bus> buses;
};

}  // namespace Qel
