/*
 * Finds the blur effect below the UI camera's object and switches it, at once or over a given
 * time.
 */
#include "ui/framework/manager/BlurHelper.h"

#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"
#include "render/cameras/UICameraEffect.h"
#include "shell/GameManager.h"

namespace Qel {

const Registered<BlurHelper> registered;

Ref<UICameraEffect> BlurHelper::Effect() {
  const Camera* camera = Reach(GameManager::I(), &GameManager::uiCamera);
  return camera ? camera->object->GetInChildren<UICameraEffect>() : nullptr;
}

void BlurHelper::Fields(FieldVisitor& f) { f("blurEnable", blurEnable); }

void BlurHelper::Switch(bool on, float time) {
  const Ref<UICameraEffect> effect = Effect();
  // Returning here leaves isBlurOn as it was, so a request that doesn't reach the effect isn't
  // remembered.
  if (!blurEnable || !effect) return;
  UICameraEffect::BlurEffect& blur = effect->blurEffect;
  if (time > 0) {
    blur.Begin(time, !on);
  } else {
    on ? blur.BlurOn() : blur.BlurOff();
  }
  isBlurOn = on;
}

}  // namespace Qel
