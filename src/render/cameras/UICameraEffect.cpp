/*
 * Fades a camera's blur in or out. Begin sets a duration and a direction, and Update then moves
 * the strength by unscaled time until it reaches 0 or 1. Where the config turns post-processing
 * off, Begin calls BlurOn or BlurOff and no fade starts.
 */
#include "render/cameras/UICameraEffect.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/Camera.h"
#include "engine/volume/BlurVolume.h"
#include "engine/volume/Volume.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/QualityLevelSettings.h"

namespace Qel {

const Registered<UICameraEffect> registered;

void UICameraEffect::BlurEffect::Fields(FieldVisitor& f) {
  f("camera", camera);
  f("postProcessVolume", postProcessVolume);
  f("blurSizeCurve", blurSizeCurve);
  f("maxBlurSize", maxBlurSize);
}

void UICameraEffect::OnStart() {
  blurEffect.BlurOff();
  // Applies the present config first, as the listener is added only afterwards.
  if (const Ref<AccountManager> account = AccountManager::I()) account->CallConfigChanged(this);
  AccountManager::AddConfigEventListener(this);
}

void UICameraEffect::BlurEffect::OnConfigChanged(const Config& config) {
  enableByConfig = config.quality.CurrentSetting().postProcess.enablePostProcess;
  BlurOff();
}

void UICameraEffect::BlurEffect::Begin(float playTime, bool reverse) {
  if (!enableByConfig) return reverse ? BlurOff() : BlurOn();
  if (playTime <= 0) return;
  blurDuration = playTime;
  reverseBlur = reverse;
}

void UICameraEffect::BlurEffect::Update() {
  // Zero means that no fade is running, and it must not reach the division below.
  if (blurDuration == 0) return;
  const float goal = reverseBlur ? 0 : 1;
  // With a duration of 0.5 s, a frame of 0.1 s adds 0.2. A fade starts from the current strength,
  // so turning back at 0.4 takes only 0.2 s. The clamp gives exactly 0 or 1 at the end, which the
  // comparison relies on.
  strength = Clamp01(strength + (reverseBlur ? -1 : 1) * Time::UnscaledDelta() / blurDuration);
  if (strength == goal) blurDuration = 0;
  Show();
}

void UICameraEffect::BlurEffect::Jump(float newStrength) {
  strength = newStrength;
  blurDuration = 0;
  Show();
}

void UICameraEffect::BlurEffect::Show() const {
  camera->postProcessing = strength > 0;
  postProcessVolume->SetEnabled(strength > 0);
  if (const Ref<BlurVolume> blur = postProcessVolume->Profile()->Get<BlurVolume>()) {
    blur->blurSize.Override(blurSizeCurve.Evaluate(strength) * maxBlurSize);
  }
}

}  // namespace Qel
