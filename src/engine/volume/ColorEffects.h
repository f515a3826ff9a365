#pragma once

#include "engine/gpu/Texture.h"
#include "engine/volume/VolumeComponent.h"

// The colour grading effects, in the order in which they are applied.
namespace Qel {

class Material;
class VolumeStack;

struct WhiteBalance : VolumeComponent {
  VolumeParameter<float> temperature{this, "temperature", 0, -100, 100};  // from blue to amber
  VolumeParameter<float> tint{this, "tint", 0, -100, 100};                // from green to magenta
};

struct ColorAdjustments : VolumeComponent {
  VolumeParameter<float> postExposure{this, "postExposure", 0, -16, 16};  // each 1 doubles the light
  VolumeParameter<Color> colorFilter{this, "colorFilter"};
  VolumeParameter<float> hueShift{this, "hueShift", 0, -180, 180};
  VolumeParameter<float> saturation{this, "saturation", 0, -100, 100};
  VolumeParameter<float> contrast{this, "contrast", 0, -100, 100};
};

// In percent.
struct ChannelMixer : VolumeComponent {
  VolumeParameter<float> redOutRedIn{this, "redOutRedIn", 100, -200, 200};
  VolumeParameter<float> redOutGreenIn{this, "redOutGreenIn", 0, -200, 200};
  VolumeParameter<float> redOutBlueIn{this, "redOutBlueIn", 0, -200, 200};
  VolumeParameter<float> greenOutRedIn{this, "greenOutRedIn", 0, -200, 200};
  VolumeParameter<float> greenOutGreenIn{this, "greenOutGreenIn", 100, -200, 200};
  VolumeParameter<float> greenOutBlueIn{this, "greenOutBlueIn", 0, -200, 200};
  VolumeParameter<float> blueOutRedIn{this, "blueOutRedIn", 0, -200, 200};
  VolumeParameter<float> blueOutGreenIn{this, "blueOutGreenIn", 0, -200, 200};
  VolumeParameter<float> blueOutBlueIn{this, "blueOutBlueIn", 100, -200, 200};
};

// Tints the dark and the bright parts; middle grey is no tint.
struct SplitToning : VolumeComponent {
  VolumeParameter<Color> shadows{this, "shadows", {0.5f, 0.5f, 0.5f}};
  VolumeParameter<Color> highlights{this, "highlights", {0.5f, 0.5f, 0.5f}};
  VolumeParameter<float> balance{this, "balance", 0, -100, 100};  // the more, the more counts as bright
};

// In this and the next, a term is a colour with an offset to all of its three parts in w.
struct ShadowsMidtonesHighlights : VolumeComponent {
  VolumeParameter<Vec4> shadows{this, "shadows", {1, 1, 1, 0}};
  VolumeParameter<Vec4> midtones{this, "midtones", {1, 1, 1, 0}};
  VolumeParameter<Vec4> highlights{this, "highlights", {1, 1, 1, 0}};
};

struct LiftGammaGain : VolumeComponent {
  VolumeParameter<Vec4> lift{this, "lift", {1, 1, 1, 0}};
  VolumeParameter<Vec4> gamma{this, "gamma", {1, 1, 1, 0}};
  VolumeParameter<Vec4> gain{this, "gain", {1, 1, 1, 0}};
};

// From 0 ... 1 to 0 ... 1, the master first. A curve without keys changes nothing.
struct ColorCurves : VolumeComponent {
  VolumeParameter<Curve> master{this, "master"};
  VolumeParameter<Curve> red{this, "red"};
  VolumeParameter<Curve> green{this, "green"};
  VolumeParameter<Curve> blue{this, "blue"};
};

// The texture is a row of n squares of n pixels: red grows to the right in each, green upwards, blue with the squares.
struct ColorLookup : VolumeComponent {
  VolumeParameter<AssetRef<Texture>> texture{this, "texture"};
  VolumeParameter<float> contribution{this, "contribution", 0, 0, 1};
};

// Tells the combined pass's material about all of them. False if none changes anything.
bool SetUpColorEffects(VolumeStack& stack, Material& combined);

}  // namespace Qel
