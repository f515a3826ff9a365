#pragma once

#include <vector>

#include "engine/object/Asset.h"
#include "engine/render/Camera.h"

namespace Qel {

class FieldVisitor;

// What one of the player's quality levels switches.
struct QualityLevelRow {
  struct PostProcess {
    void Fields(FieldVisitor& f);

    bool enablePostProcess = false;
    AntiAliasing antialiasingMode = AntiAliasing::None;
  };

  struct Physics {
    void Fields(FieldVisitor& f);

    float fixedTimestep = 0.02f;  // seconds
  };

  struct Player {
    void Fields(FieldVisitor& f);

    float nonLocalCharacterMeshQuality = 1;  // how much of the other players' meshes is kept
  };

  struct StageLod {
    void Fields(FieldVisitor& f);

    // Whether the stage is loaded ahead where these two cameras will look.
    bool greetingCameraPreloading = false;
    bool destinationCameraPreloading = false;
    float busRunLodThresholdModifier = 1;  // on the distance of the details, during the ride into the battle
  };

  void Fields(FieldVisitor& f);

  PostProcess postProcess;
  Physics physics;
  Player player;
  StageLod stageLod;
};

// The table of the quality levels, which the GameManager holds. Config::Quality::CurrentSetting gives the player's row.
struct QualityLevelSettings : Asset {
  using Level = QualityLevelRow;

  void Fields(FieldVisitor& f);

  std::vector<Level> levels;
};

}  // namespace Qel
