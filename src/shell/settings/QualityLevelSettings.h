#pragma once

#include <vector>

#include "engine/object/Asset.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderQuality.h"

namespace Qel {

class FieldVisitor;

// What one of the player's quality levels switches.
struct QualityLevelRow {
  struct PostProcess {
    void Fields(FieldVisitor& f);

    bool enablePostProcess = false;
    AntiAliasing antialiasingMode = AntiAliasing::None;
    // The effects that a volume with ApplyVolumeQualityLevelSettings may use.
    bool bloom = true;
    bool colorGrading = true;
    bool vignette = true;
    bool depthOfField = true;
    bool chromaticAberration = true;
    bool blurVolume = true;
    bool motionBlur = true;
    bool colorLookup = true;
    bool colorAdjustments = true;  // not read: that effect follows `colorGrading`
    bool colorCurves = true;
    bool liftGammaGain = true;
    bool analogGlitchVolume = true;
    bool lensDistortion = true;
    bool shadowsMidtonesHighlights = true;
    bool splitToning = true;
    bool filmGrain = true;
    bool channelMixer = true;
  };

  struct Camera {
    void Fields(FieldVisitor& f);

    bool damageEffect = true;
    bool attackEffect = true;
    bool topPlayerCamera = true;  // the second camera, which shows the leading player on the stage's screens
  };

  struct Physics {
    void Fields(FieldVisitor& f);

    float fixedTimestep = 0.02f;  // seconds
  };

  struct Player {
    void Fields(FieldVisitor& f);

    float nonLocalCharacterMeshQuality = 1;  // how much of the other players' meshes is kept
    bool useSpringBone = true;
  };

  struct StageLod {
    void Fields(FieldVisitor& f);

    // Whether the stage is loaded ahead where these two cameras will look.
    bool greetingCameraPreloading = false;
    bool destinationCameraPreloading = false;
    float busRunLodThresholdModifier = 1;  // on the distance of the details, during the ride into the battle
  };

  void Fields(FieldVisitor& f);

  RenderQuality engineQualityLevel;
  bool enableLightProbe = false;  // these two are only stored: the ambient light has no probes
  bool enableReflectionProbe = false;
  bool useProjectIndicator = false;  // range circles are projected onto the ground, which needs the picture's depth
  PostProcess postProcess;
  Camera camera;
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
