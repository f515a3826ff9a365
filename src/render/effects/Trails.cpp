#include "render/effects/Trails.h"

#include "engine/effects/TrailRenderer.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

constexpr float ShortestFadeIn = 0.01f;

const Registered<ReuseTrailRenderer, FxTrailFade, TrailCapScaler> registered;

}  // namespace

void ResetTrails(const SceneObject& object) {
  if (const Ref<TrailRenderer> trail = object.Get<TrailRenderer>()) trail->Clear();
  for (const SceneObject& child : object.Children()) ResetTrails(child);
}

void ReuseTrailRenderer::Resume() {
  Recyclable::Resume();
  ResetTrails(*object);
}

void FxTrailFade::Fields(FieldVisitor& f) {
  f("fadeInTime", fadeInTime);
  f("stayTime", stayTime);
  f("fadeOutTime", fadeOutTime);
  f("trailRenderer", trailRenderer);
  f("materialColorPropertyName", materialColorPropertyName);
  f("isIgnoreTimeScale", isIgnoreTimeScale);
}

void FxTrailFade::OnEnable() {
  if (!trailRenderer) trailRenderer = object->GetInChildren<TrailRenderer>(Inactive::Include);
  timeElapsed = 0;
  fadeInTime = std::max(fadeInTime, ShortestFadeIn);
  if (!trailRenderer) return;
  trailRenderer->autodestruct = false;
  trailRenderer->Clear();
  WriteAlpha(0);
}

void FxTrailFade::FrameStep() {
  timeElapsed += isIgnoreTimeScale ? Time::UnscaledDelta() : Time::Delta();
  const float sinceStay = timeElapsed - fadeInTime - stayTime;
  if (sinceStay <= 0) return WriteAlpha(timeElapsed / fadeInTime);
  WriteAlpha(sinceStay < fadeOutTime ? 1 - sinceStay / fadeOutTime : 0);
}

void FxTrailFade::WriteAlpha(float alpha) {
  const AssetRef<Material> material = trailRenderer ? trailRenderer->OwnMaterial() : nullptr;
  const PropertyId property = PropertyId::Named(materialColorPropertyName);
  if (!material || !material->HasProperty(property)) return;
  material->Set(property, material->GetColor(property).WithAlpha(Clamp01(alpha)));
}

void TrailCapScaler::Fields(FieldVisitor& f) {
  f("trailRenderer", trailRenderer);
  f("capObject", capObject);
}

void TrailCapScaler::SetTrailRendererScale(float width, float time) {
  if (!trailRenderer) return;
  trailRenderer->widthMultiplier = width;
  trailRenderer->time = time;
}

void TrailCapScaler::SetCapScale(float capScale) {
  if (capObject) capObject->SetLocalScale(Vec3(capScale));
}

}  // namespace Qel
