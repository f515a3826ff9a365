#pragma once

#include <span>
#include <vector>

#include "battle/hud/HudParts.h"
#include "battle/hud/match/UIProgressLine.h"
#include "ui/framework/widgets/PictureSlot.h"

namespace Qel {

class Graphic;

// The buses on the large map. The viewed player's route, the main one, is drawn too, and fills up as its bus goes.
// A route for which the template has no bus is left out.
class UIBusRouteLine final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // A point of the path is drawn at (its x and z + `centerOffset`) * `scaleRate`. `imagePath` names the face of a
  // rider, and may be empty.
  void AddMainPathLines(int pathIndex, std::span<const Vec3> path, float scaleRate, Vec2 centerOffset,
                        const std::string& imagePath);
  // After the main path, whose projection it uses.
  void AddSubPathLines(int pathIndex, std::span<const Vec3> path, const std::string& imagePath);
  // A rate is the share of the route's length.
  void SetMainProgress(float rate, int32_t passengerCount);
  void SetSubProgress(int pathIndex, float progressRate, int32_t passengerCount);
  void SetVisible(bool visible) const { object->SetActive(visible); }
  // The markers stay upright while that object, which holds the map, turns.
  void SetOwnerRotationTransform(Ref<SceneObject> owner);
  void AdjustIconRotation(float targetAngle) const;

 private:
  // The marker of one route.
  struct Bus {
    void Fields(FieldVisitor& f);
    // The main route's look, or the grey one of the others.
    void SetActive(bool active) const;
    void SetPassengerText(int32_t count) { peopleCountText.Set(count); }
    void AddLine(Vec2 from, Vec2 to, float scaleRate);
    void UpdateBusPosition(float progress, float mapScaleRate, Vec2 mapCenterOffset) const;

    Ref<SceneObject> root;
    Ref<Graphic> busIcon;
    Ref<Graphic> balloonIcon;
    Ref<Graphic> peopleIcon;
    NumberText peopleCountText;
    PictureSlot playerIcon;

    std::vector<LineInfo> lines;
    float totalDistance = 0;
  };

  // Null if there is no such bus, or the path is empty.
  Bus* AssignRoute(int pathIndex, std::span<const Vec3> path, const std::string& imagePath);
  Bus* FindBus(int pathIndex);
  Vec3 Project(const Vec3& point) const;
  void TurnUpright() const;

  Ref<SceneObject> progressLineTemplate;
  Ref<SceneObject> lineRoot;
  Ref<SceneObject> start;
  Ref<SceneObject> goal;
  std::vector<Bus> buses;  // by route

  int curBus = -1;
  std::vector<Ref<UIProgressLine>> lines;
  float mapScaleRate = 1;
  Vec2 mapCenterOffset;
  Ref<SceneObject> ownerTransform;
};

}  // namespace Qel
