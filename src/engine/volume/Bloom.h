#pragma once

#include "engine/volume/VolumeComponent.h"

namespace Qel {

class CameraFrame;
class RenderTexture;

// Bright things glow. Only a camera with `hdr` tells white from brighter than white.
struct Bloom : VolumeComponent {
  // The glow of the picture so far, in linear light: a small temporary target.
  RenderTexture& DrawGlow(CameraFrame& frame) const;

  VolumeParameter<float> threshold{this, "threshold", 0.9f, 0};  // as a colour's value
  VolumeParameter<float> intensity{this, "intensity", 0, 0};
  VolumeParameter<float> scatter{this, "scatter", 0.7f, 0, 1};  // how far it spreads
  VolumeParameter<Color> tint{this, "tint"};
  VolumeParameter<float> clamp{this, "clamp", 65472, 0};  // no light counts as brighter than this
};

}  // namespace Qel
