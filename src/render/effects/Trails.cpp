/*
 * Clears, fades and resizes trails. Clearing walks down the object tree, and a pooled effect does
 * it on resuming. The fade is a clock: enabling it rewinds the time and fixes two end times, and
 * every frame turns the time into an alpha that is written only when it changes. The cap scaler
 * passes its caller's values straight on.
 */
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
  // The minimum keeps FrameStep from dividing by zero. The end times are fixed here, so a new
  // stayTime or fadeOutTime counts only from the next enable.
  fadeInTime = std::max(fadeInTime, ShortestFadeIn);
  stayEndTime = fadeInTime + stayTime;
  fadeOutEndTime = stayEndTime + fadeOutTime;
  if (!trailRenderer) return;
  shaderPropId = PropertyId::Named(materialColorPropertyName);
  const AssetRef<Material> material = trailRenderer->OwnMaterial();
  trailRendererMaterial = material && material->HasProperty(shaderPropId) ? material : nullptr;
  // After an earlier run the alpha read here may be 0. That does no harm, because WriteAlpha
  // replaces it and keeps only the other channels.
  if (trailRendererMaterial) color = material->GetColor(shaderPropId);
  trailRenderer->autodestruct = false;
  if (std::exchange(isReuse, true)) trailRenderer->Clear();
  WriteAlpha(0);
}

void FxTrailFade::FrameStep() {
  timeElapsed += isIgnoreTimeScale ? Time::UnscaledDelta() : Time::Delta();
  float alpha = 0;
  // With times 0.1, 1 and 0.7 the ends are 1.1 and 1.8: alpha is 0.5 at 0.05, 1 until 1.1, 0.5 at
  // 1.45 and 0 from 1.8. If fadeOutTime is 0, both ends are equal, so the division below is not
  // reached.
  if (timeElapsed <= stayEndTime) {
    alpha = Clamp01(timeElapsed / fadeInTime);
  } else if (timeElapsed < fadeOutEndTime) {
    alpha = 1 - (timeElapsed - stayEndTime) / fadeOutTime;
  }
  if (alpha != percent) WriteAlpha(alpha);
}

void FxTrailFade::WriteAlpha(float alpha) {
  percent = alpha;
  if (trailRendererMaterial) trailRendererMaterial->Set(shaderPropId, color.WithAlpha(alpha));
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
