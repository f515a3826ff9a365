#pragma once

#include <string>

#include "battle/stage/StageSettings.h"
#include "engine/scene/Component.h"

// The plain markers of a stage's placement scene.
namespace Qel {

// Hands the stage's settings to the battle.
class Stage : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  AssetRef<StageSettings> stageSettings;
};

// A box, given by its object's pose and scale, in which the players of one bus wait for the match to begin.
class GreetingArea : public Component {
 public:
  enum class BusRoute { A, B, C, D, E };

  void Fields(FieldVisitor& f) override;

  BusRoute busRoute = BusRoute::A;
  bool isResultArea = false;  // the results are staged at this area's pose
};

// A trigger on the layer "Battle Area". The minimap shows the area's own picture while the viewed player is inside.
class MinimapSwitchingArea : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  std::string areaName;
};

}  // namespace Qel
