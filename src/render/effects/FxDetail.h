#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "shell/settings/IConfigEventHandler.h"

// The components that hide parts of an effect, by distance and by quality level.
namespace Qel {

class ParticleSystem;
class Renderer;

// Hides the listed renderers and pauses the listed particles while the CustomCulling on its object reports them
// invisible.
class FxLOD : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Cull(bool visible);

  std::vector<Ref<ParticleSystem>> particleSystems;
  std::vector<Ref<Renderer>> renderers;

 private:
  void OnStart() override;
};

// Switches parts of an effect on from a quality level upwards.
class FxQualityOnOff : public Component, public IConfigEventHandler {
 public:
  void Fields(FieldVisitor& f) override;
  void OnConfigChanged(const Config& config) override;

  std::vector<Ref<SceneObject>> goListLv1;
  std::vector<Ref<SceneObject>> goListLv3;
  bool realTimeReflection = true;  // follows later changes of the level

 private:
  void OnStart() override;
  void Apply(const Config& config);
};

}  // namespace Qel
