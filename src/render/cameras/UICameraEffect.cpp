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

void UICameraEffect::Fields(FieldVisitor& f) {
  f("camera", camera);
  f("postProcessVolume", postProcessVolume);
  f("blurSizeCurve", blurSizeCurve);
  f("maxBlurSize", maxBlurSize);
}

void UICameraEffect::OnStart() {
  Show();
  if (const Ref<AccountManager> account = AccountManager::I()) account->CallConfigChanged(this);
  AccountManager::AddConfigEventListener(this);
}

void UICameraEffect::OnConfigChanged(const Config& config) {
  enableByConfig = config.quality.CurrentSetting().postProcess.enablePostProcess;
  BlurOff();
}

void UICameraEffect::Begin(float playTime, bool reverse) {
  if (playTime <= 0 || !enableByConfig) return Jump(reverse ? 0 : 1);
  changePerSecond = (reverse ? -1 : 1) / playTime;
}

void UICameraEffect::FrameStep() {
  if (changePerSecond == 0) return;
  strength = Clamp01(strength + changePerSecond * Time::UnscaledDelta());
  if (strength == (changePerSecond > 0 ? 1 : 0)) changePerSecond = 0;
  Show();
}

void UICameraEffect::Jump(float newStrength) {
  strength = newStrength;
  changePerSecond = 0;
  Show();
}

void UICameraEffect::Show() const {
  camera->postProcessing = strength > 0;
  postProcessVolume->SetEnabled(strength > 0);
  if (const Ref<BlurVolume> blur = postProcessVolume->Profile()->Get<BlurVolume>()) {
    blur->blurSize.Override(blurSizeCurve.Evaluate(strength) * maxBlurSize);
  }
}

}  // namespace Qel
