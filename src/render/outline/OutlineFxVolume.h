#pragma once

#include "engine/volume/VolumeComponent.h"

namespace Qel {

// Switches the team outlines on, and chooses their look.
struct OutlineFxVolume : VolumeComponent {
  enum class HighlightType { Glow, Cutout, Solid };
  enum class FillType { Fill, Outline };
  enum class RTResolution { Full = 1, Half = 2, Quarter = 4 };
  enum class BlurType { StandardGauss, SgxGauss };
  enum class SortingType { Overlay = 3, DepthFiltered = 4 };  // through walls, or only where it is seen

  bool IsActive() const { return active && *controlValue > 0; }

  VolumeParameter<HighlightType> selectionType{this, "selectionType", HighlightType::Glow};
  VolumeParameter<FillType> fillType{this, "fillType", FillType::Outline};
  VolumeParameter<RTResolution> resolution{this, "resolution", RTResolution::Full};  // of the mask
  VolumeParameter<float> controlValue{this, "controlValue", 0, 0, 1};                // the overall strength
  VolumeParameter<float> lineWidthValue{this, "lineWidthValue", 1};                  // of the solid look
  // These four are for Glow and Cutout.
  VolumeParameter<BlurType> blurType{this, "blurType", BlurType::StandardGauss};
  VolumeParameter<float> outlineResolution{this, "outlineResolution", 1, 0, 1};
  VolumeParameter<float> blurSize{this, "blurSize", 3, 0, 10};
  VolumeParameter<int> blurIterations{this, "blurIterations", 2, 1, 4};
};

}  // namespace Qel
