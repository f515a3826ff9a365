#pragma once

#include "engine/volume/VolumeComponent.h"

// What a lens and a film do to a picture. Each is off while its intensity is 0.
namespace Qel {

class Material;
class VolumeStack;

struct LensDistortion : VolumeComponent {
  VolumeParameter<float> intensity{this, "intensity", 0, -1, 1};  // above 0 the middle bulges
  VolumeParameter<float> xMultiplier{this, "xMultiplier", 1, 0, 1};
  VolumeParameter<float> yMultiplier{this, "yMultiplier", 1, 0, 1};
  VolumeParameter<Vec2> center{this, "center", {0.5f, 0.5f}};
  VolumeParameter<float> scale{this, "scale", 1, 0.01f, 5};
};

struct ChromaticAberration : VolumeComponent {
  VolumeParameter<float> intensity{this, "intensity", 0, 0, 1};
};

struct Vignette : VolumeComponent {
  VolumeParameter<Color> color{this, "color", {0, 0, 0, 1}};
  VolumeParameter<Vec2> center{this, "center", {0.5f, 0.5f}};
  VolumeParameter<float> intensity{this, "intensity", 0, 0, 1};
  VolumeParameter<float> smoothness{this, "smoothness", 0.2f, 0.01f, 1};
  VolumeParameter<bool> rounded{this, "rounded"};  // a circle, whatever the picture's shape
};

struct FilmGrain : VolumeComponent {
  VolumeParameter<float> intensity{this, "intensity", 0, 0, 1};
  VolumeParameter<float> response{this, "response", 0.8f, 0, 1};  // how far bright parts are spared
};

// Tells the combined pass's material about all of them. False if none changes anything.
bool SetUpLensEffects(VolumeStack& stack, Material& combined, float aspect);

}  // namespace Qel
