#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "shell/settings/IConfigEventHandler.h"
#include "shell/settings/QualityLevelSettings.h"

namespace Qel {

class VolumeComponent;

// Switches off the effects of its object's volume that the player's quality level does not allow.
class ApplyVolumeQualityLevelSettings : public Component, public IConfigEventHandler {
 public:
  void OnConfigChanged(const Config& config) override;

 private:
  // An effect that the profile has switched on, and the switch that allows it.
  struct Watched {
    Ref<VolumeComponent> effect;
    bool QualityLevelRow::PostProcess::* isAllowed;
  };

  void OnCreate() override;
  void OnStart() override;

  std::vector<Watched> effects;
};

}  // namespace Qel
