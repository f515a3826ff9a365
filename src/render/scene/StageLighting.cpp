/*
 * Lets controllers override the sun and fog of a stage and gives the stage its own values back.
 * StageOriginals holds the shared state: the recorded originals, the counts of active controllers
 * and the owner of the colour offset. Controllers record the originals before they write, then
 * write again in each FrameStep. When the last light controller is disabled, the sun fades back
 * over several frames, and a suspended colour offset returns after that; fog returns at once. The
 * light probe component stands apart and only displays the ambient light for a direction.
 */
#include "render/scene/StageLighting.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/gpu/Gpu.h"
#include "engine/render/Lighting.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Search.h"

namespace Qel {
namespace {

struct Sunlight {
  static Sunlight Of(const Light& light) { return {light.object->Rotation(), light.color, light.intensity}; }

  Quat rotation;
  Color color;
  float intensity = 1;
};

// Keeps the stage's own sun and fog while controllers override them, and fades the sun back.
class StageOriginals : public Service<StageOriginals> {
 public:
  // Records the sun only while no light is held. A controller that starts in the middle of a fade
  // therefore stops the fade but keeps the first record: if the sun's own intensity is 1 and the
  // fade has reached 2, the record still says 1.
  Light* HoldLight() {
    if (!light && (light = FindObjectOfType<Light>())) sun = Sunlight::Of(*light);
    fadeSeconds.reset();
    return light.Get();
  }

  void FadeBack(float seconds) {
    if (light) fadeStart = Sunlight::Of(*light);
    fadeSeconds = seconds;
    elapsed = 0;
    // Shown at once, so that a fade of 0 seconds ends here without waiting for the next step.
    ShowFade();
  }

  void StepFade() {
    elapsed += Time::Delta();
    if (fadeSeconds) ShowFade();
  }

  int lightUsers = 0;
  bool hasDisabledColorOffset = false;
  Ref<SetStageColorOffset> colorOffsetOwner;

  int fogUsers = 0;
  Ref<Environment> air;
  Color fogColor;
  float fogDensity = 0;

 private:
  void ShowFade() {
    // A light that is gone also ends the fade, so that the colour offset still comes back. At 0
    // seconds this is true from the start, which avoids dividing by zero below.
    const bool isOver = !light || elapsed >= *fadeSeconds;
    if (light) {
      // After 0.5 of 2 seconds the share is 0.25, so an intensity going from 3 to 1 stands at 2.5.
      const float share = isOver ? 1 : elapsed / *fadeSeconds;
      light->object->SetRotation(Lerp(fadeStart.rotation, sun.rotation, share));
      light->color = isOver ? sun.color : Lerp(fadeStart.color, sun.color, share);
      light->intensity = std::lerp(fadeStart.intensity, sun.intensity, share);
    }
    if (!isOver) return;
    // Letting go of the light makes the next HoldLight record the sun afresh.
    light = nullptr;
    fadeSeconds.reset();
    if (std::exchange(hasDisabledColorOffset, false)) SetStageColorOffset::EnableStageColorOffset();
  }

  Ref<Light> light;
  Sunlight sun;
  Sunlight fadeStart;
  std::optional<float> fadeSeconds;  // empty while no fade runs
  float elapsed = 0;
};

const Registered<DirectionalLightController, FogController, SetStageColorOffset, LightProbeDebugComponent> registered;
// The fade begins when no light controller is left, so it needs a step of its own.
const FramePass fading(FrameStage::Routines, "SunFade", PassOf(&StageOriginals::StepFade));

}  // namespace

void DirectionalLightController::Fields(FieldVisitor& f) {
  f("angleType", angleType);
  f("angle", angle);
  f("changeColor", changeColor);
  f("color", color);
  f("changeIntensity", changeIntensity);
  f("intensity", intensity);
  f("endFadeTime", endFadeTime);
  f("disableStageColorOffset", disableStageColorOffset);
}

void DirectionalLightController::OnEnable() {
  StageOriginals& originals = *StageOriginals::I();
  ++originals.lightUsers;
  originals.HoldLight();
  if (!disableStageColorOffset) return;
  originals.hasDisabledColorOffset = true;
  SetStageColorOffset::DisableStageColorOffset();
}

void DirectionalLightController::FrameStep() {
  Light* light = StageOriginals::I()->HoldLight();
  if (!light) return;
  const Quat turn = FromEuler(angle);
  switch (angleType) {
    case AngleType::None: break;
    case AngleType::Relative: light->object->SetRotation(object->Rotation() * turn); break;
    case AngleType::RelativeIgnorePitch:
      // Only the heading of the controller counts: its forward direction is flattened onto the
      // ground before the turn is applied.
      light->object->SetRotation(LookRotation(ProjectOnPlane(object->Forward(), Axis::Up)) * turn);
      break;
    case AngleType::Local: light->object->SetLocalRotation(turn); break;
    case AngleType::World: light->object->SetRotation(turn); break;
  }
  if (changeColor) light->color = color;
  if (changeIntensity) light->intensity = intensity;
}

void DirectionalLightController::OnDisable() {
  // With two controllers the first to leave changes nothing; the last one starts the fade, with
  // its own endFadeTime.
  if (--StageOriginals::I()->lightUsers == 0) StageOriginals::I()->FadeBack(endFadeTime);
}

void FogController::Fields(FieldVisitor& f) {
  f("enable", enable);
  f("color", color);
  f("density", density);
}

void FogController::OnEnable() {
  ++StageOriginals::I()->fogUsers;
  FrameStep();
}

void FogController::FrameStep() {
  StageOriginals& originals = *StageOriginals::I();
  // Tried in each step until there is an environment, then recorded once, before the first write
  // below.
  if (!originals.air && (originals.air = Environment::Current())) {
    originals.fogColor = originals.air->fogColor;
    originals.fogDensity = originals.air->fogDensity;
  }
  if (!enable || !originals.air) return;
  originals.air->fogColor = color;
  originals.air->fogDensity = density;
}

void FogController::OnDisable() {
  StageOriginals& originals = *StageOriginals::I();
  if (--originals.fogUsers > 0 || !originals.air) return;
  originals.air->fogColor = originals.fogColor;
  originals.air->fogDensity = originals.fogDensity;
  originals.air = nullptr;
}

void SetStageColorOffset::Fields(FieldVisitor& f) { f("color", color); }

void SetStageColorOffset::EnableStageColorOffset() {
  // The owner stays registered while disabled, because this call must find it again.
  if (const auto owner = StageOriginals::I()->colorOffsetOwner) owner->SetEnabled(true);
}

void SetStageColorOffset::DisableStageColorOffset() {
  if (const auto owner = StageOriginals::I()->colorOffsetOwner) owner->SetEnabled(false);
}

void SetStageColorOffset::OnEnable() {
  Ref<SetStageColorOffset>& owner = StageOriginals::I()->colorOffsetOwner;
  // The first one enabled becomes the owner. While it exists, others neither set nor remove the
  // global value.
  if (!owner) owner = this;
  if (owner == this) Gpu::I()->globals.Set("_StageColorOffset", color);
}

void SetStageColorOffset::OnDisable() {
  if (StageOriginals::I()->colorOffsetOwner == this) Gpu::I()->globals.Remove("_StageColorOffset");
}

void LightProbeDebugComponent::Fields(FieldVisitor& f) {
  f("sampleDirection", sampleDirection);
  f("gizmoSize", gizmoSize);
  f("drawGizmo", drawGizmo);
}

// The same mix as Ambient in Lighting.glsl, which works on linear values.
void LightProbeDebugComponent::FrameStep() {
  const Environment* air = Environment::Current();
  // The height of the direction chooses the mix: straight down gives 0 and the ground colour,
  // level gives 0.5, straight up gives 1 and the sky colour.
  const Vec4 light =
      glm::mix((air ? air->ambientGround : Environment::UsualGround).ToLinear(),
               (air ? air->ambientSky : Environment::UsualSky).ToLinear(), Normalized(sampleDirection).y / 2 + 0.5f);
  // Brings the linear result back to display values: 0.5 becomes about 0.73.
  constexpr float Gamma = 2.2f;
  const Vec3 shown = glm::pow(Vec3(light), Vec3(1 / Gamma));
  currentColor = {shown.r, shown.g, shown.b, 1};
  colorR = currentColor.r;
  colorG = currentColor.g;
  colorB = currentColor.b;

  const Ref<Renderer> gizmo = object->Get<Renderer>();
  if (!gizmo) return;
  gizmo->SetEnabled(drawGizmo);
  gizmo->properties.Set("_Color", currentColor);
  // Doubled, so that a mesh one unit wide gets gizmoSize as its radius.
  object->SetLocalScale(Vec3(2 * gizmoSize));
}

}  // namespace Qel
