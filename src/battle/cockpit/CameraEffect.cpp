/*
 * Plays two independent effects: a flash, glitch and shake when damage is taken, and a zoom and
 * recoil when a weapon fires. Requests are only noted, and FrameStep takes them once a frame,
 * starts the effect if the quality settings allow it, and advances what is running. The attack
 * part needs the camera and cockpit from SetAttackEffect; it writes an offset to the one and a
 * pitch to the other. Both parts run on unscaled time.
 */
#include "battle/cockpit/CameraEffect.h"

#include "battle/cockpit/Cockpit.h"
#include "core/game/Layers.h"
#include "engine/cameras/ImpulseSource.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/volume/Volume.h"
#include "render/cameras/VirtualCameraController.h"
#include "render/postfx/AnalogGlitch.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/QualityLevelSettings.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<CameraEffect> registered;

const auto& QualitySwitches() { return AccountManager::I()->config.quality.CurrentSetting().camera; }

// Counts down by this frame, and returns how much of `duration` has passed, from 0 to 1.
float CountDown(float& secondsLeft, float duration) {
  // Stopping at 0 makes the last step return exactly 1, so a curve is always played to its end.
  // With a duration of 0.2, 0.15 left and a frame of 0.05, the result is 0.5.
  secondsLeft = std::max(secondsLeft - Time::UnscaledDelta(), 0.0f);
  return 1 - secondsLeft / duration;
}

}  // namespace

void CameraEffect::DamageEffect::Fields(FieldVisitor& f) {
  f("fx", fx);
  f("fxShield", fxShield);
  f("impulseSource", impulseSource);
  f("shakeImpulseVelocity", shakeImpulseVelocity);
  f("postProcessVolume", postProcessVolume);
  f("postProcessProfileDefault", postProcessProfileDefault);
  f("postProcessProfileShield", postProcessProfileShield);
  f("postProcessDuration", postProcessDuration);
  f("postProcessIntensity", postProcessIntensity);
  f("analogGlitchDuration", analogGlitchDuration);
  f("analogGlitchScanLineJitterIntensity", analogGlitchScanLineJitterIntensity);
  f("analogGlitchVerticalJumpIntensity", analogGlitchVerticalJumpIntensity);
  f("analogGlitchHorizontalShakeIntensity", analogGlitchHorizontalShakeIntensity);
  f("analogGlitchColorDriftIntensity", analogGlitchColorDriftIntensity);
}

void CameraEffect::Fields(FieldVisitor& f) { f("damageEffect", damageEffect); }

void CameraEffect::OnStart() { damageEffect.postProcessVolume->SetEnabled(false); }

void CameraEffect::SetAttackEffect(const AttackCameraEffect& effect, Ref<VirtualCameraController> controller,
                                   Ref<Cockpit> owner) {
  // Comes before the new effect is stored: it resets the old camera and stops the timers, which
  // would otherwise be measured against the new durations.
  ClearReferences();
  attackEffect = effect;
  attackCamera = controller;
  cockpit = owner;
}

void CameraEffect::ClearReferences() {
  // Without this the old camera would keep the zoom offset it had at this moment.
  if (attackCamera) attackCamera->cameraEffect = {};
  attackCamera = nullptr;
  cockpit = nullptr;
  zoomDurationTimeCount = 0;
  recoil = {};
}

void CameraEffect::FrameStep() {
  // The request is taken even if the setting is off, so it can't fire late when the setting is
  // turned on.
  if (const auto type = std::exchange(requestedDamage, std::nullopt); type && QualitySwitches().damageEffect) {
    BeginDamage(*type);
  }
  if (secondsSinceDamage) StepDamage();

  const bool wasRequested = std::exchange(isAttackRequested, false);
  if (!attackCamera || !cockpit) return;
  if (wasRequested && QualitySwitches().attackEffect) BeginAttack();
  StepAttack();
}

void CameraEffect::BeginDamage(DamageEffectType type) {
  const bool isShield = type == DamageEffectType::Shield;
  const auto& profile = isShield ? damageEffect.postProcessProfileShield : damageEffect.postProcessProfileDefault;
  damageProfile = profile;
  damageEffect.impulseSource->GenerateImpulse(damageEffect.shakeImpulseVelocity);
  damageEffect.postProcessVolume->SetProfile(damageProfile);
  // Damage during a running flash starts it over from the beginning.
  secondsSinceDamage = 0;

  for (const Game::Fx& fx : isShield ? damageEffect.fxShield : damageEffect.fx) {
    const Ref<SceneObject> effect = fx.Play(*UIManager::Place(UI::Canvas::Battle).parent, {});
    if (effect) effect->SetLayer(Game::LayerUI);
  }
}

void CameraEffect::StepDamage() {
  const DamageEffect& effect = damageEffect;
  const float seconds = *secondsSinceDamage;
  const bool isFlashing = seconds < effect.postProcessDuration;
  effect.postProcessVolume->SetEnabled(isFlashing);
  effect.postProcessVolume->weight =
      effect.postProcessIntensity.Evaluate(InverseLerp(0, effect.postProcessDuration, seconds));

  if (const Ref<AnalogGlitchVolume> glitch = damageProfile ? damageProfile->Get<AnalogGlitchVolume>() : nullptr) {
    const float progress = InverseLerp(0, effect.analogGlitchDuration, seconds);
    glitch->active = seconds < effect.analogGlitchDuration;
    glitch->scanLineJitter.Override(effect.analogGlitchScanLineJitterIntensity.Evaluate(progress));
    glitch->verticalJump.Override(effect.analogGlitchVerticalJumpIntensity.Evaluate(progress));
    glitch->horizontalShake.Override(effect.analogGlitchHorizontalShakeIntensity.Evaluate(progress));
    glitch->colorDrift.Override(effect.analogGlitchColorDriftIntensity.Evaluate(progress));
  }
  // The flash's duration ends the glitch too. The first step at or past it has already switched
  // the volume off above, and clearing the time stops further steps.
  secondsSinceDamage = isFlashing ? std::optional(seconds + Time::UnscaledDelta()) : std::nullopt;
}

void CameraEffect::BeginAttack() {
  if (attackEffect.useZoom) zoomDurationTimeCount = attackEffect.zoomDuration;
  if (!attackEffect.useRecoil) return;
  const float carryLimit = attackEffect.recoilRemainingDegreeMax;
  // The new kick counts from zero, while what the last one left in the view is carried and taken
  // back by its own curve. If 3 degrees are still applied, a limit of 2 carries 2 and leaves 1 in
  // the view; a negative limit carries all 3.
  recoil = {.secondsLeft = attackEffect.recoilDuration,
            .power = attackEffect.recoilDegree,
            .carried = carryLimit >= 0 ? std::min(recoil.applied, carryLimit) : recoil.applied};
}

void CameraEffect::StepAttack() {
  // The last step leaves the offset at the curve's end value, so a curve that doesn't end at 0
  // leaves the camera displaced.
  if (zoomDurationTimeCount > 0) {
    const float progress = CountDown(zoomDurationTimeCount, attackEffect.zoomDuration);
    attackCamera->cameraEffect.cameraOffset =
        Axis::Forward * attackEffect.zoomPower * attackEffect.zoomIntensity.Evaluate(progress);
  }
  if (recoil.secondsLeft > 0) {
    // With a power of 2, the default curve and nothing carried, the view has risen by 2 degrees at
    // progress 0.2 and is back at progress 1.
    const float progress = CountDown(recoil.secondsLeft, attackEffect.recoilDuration);
    const float raised = recoil.power * attackEffect.recoilPowerIntensity.Evaluate(progress) +
                         recoil.carried * attackEffect.recoilRemainingPowerIntensity.Evaluate(progress);
    // Only the change is applied, so that the player can still steer the pitch while they fire.
    cockpit->SetLookPointPitch(cockpit->lookPointEulerAngles.x - (raised - std::exchange(recoil.applied, raised)));
  }
}

}  // namespace Qel
