/*
 * Fades a cover in and out, and runs the work that depends on a finished fade as a callback.
 * BeginAsync and Uncover prepare the cover, then Fade starts RunFade under a new number. An older
 * fade notices the changed number after its next frame and ends without its callback.
 */
#include "ui/framework/system/UITransitionFade.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/RenderPipeline.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/Text.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {
namespace {

const Registered<UITransitionFade> registered;

UILoading* LoadingScreen() { return Reach(UIManager::I(), &UIManager::uiLoading); }

}  // namespace

void UITransitionFade::Fields(FieldVisitor& f) {
  f("duration", duration);
  f("canvasGroup", canvasGroup);
  f("backgrounds", backgrounds);
  f("textMessage", textMessage);
}

void UITransitionFade::OnCreate() {
  canvasGroup->SetAlpha(0);
  canvasGroup->object->SetActive(false);
}

float UITransitionFade::Alpha() const { return canvasGroup->Alpha(); }

Task<> UITransitionFade::BeginAsync(Covering covering) {
  canvasGroup->object->SetActive(true);
  canvasGroup->SetBlocksRaycasts(covering.blocksRaycasts);
  for (size_t i = 0; i < backgrounds.size(); ++i) {
    backgrounds[i]->SetActive(i == static_cast<size_t>(covering.colorType));
  }
  textMessage->SetText(covering.textMessage);
  isOpen = true;
  return Fade(1, covering.time, [this, covering] {
    // The pipeline learns of the cover only at full alpha, and Uncover takes it back before the
    // alpha falls, so it doesn't count on a cover that is partly clear.
    RenderPipeline::I()->cover = this;
    if (covering.withLoading && LoadingScreen()) LoadingScreen()->Open(covering.loadingUIDelayTime);
  });
}

Task<> UITransitionFade::Uncover(float time, std::function<void()> onComplete) {
  // If the cover is still fading in, the Fade below drops that fade's callback, so the loading
  // screen can't open after this.
  if (UILoading* loading = LoadingScreen()) loading->Close();
  RenderPipeline::I()->cover = nullptr;
  return Fade(0, time, [this, onComplete = std::move(onComplete)] {
    isOpen = false;
    canvasGroup->object->SetActive(false);
    if (onComplete) onComplete();
  });
}

// The fade owns its task, so it continues if its caller is cancelled.
Task<> UITransitionFade::Fade(float to, float time, std::function<void()> onComplete) {
  const int number = ++fadeCount;
  const Task<> fade = RunFade(number, to, time < 0 ? duration : time, std::move(onComplete)).EndWith(this);
  // A fade with a time of 0 completes inside RunFade, and its callback may start another fade.
  // That one has stored its task by now, and the older task must not replace it.
  if (number == fadeCount) fading = fade;
  return fade;
}

Task<> UITransitionFade::RunFade(int number, float to, float time, std::function<void()> onComplete) {
  // A fade interrupted at 0.4 goes on from 0.4 without a jump, but takes the full time for what is
  // left.
  const float from = Alpha();
  // A time of 0 skips the loop, so there is no division by zero and no frame of waiting.
  for (float elapsed = 0; elapsed < time; elapsed += Time::Delta()) {
    canvasGroup->SetAlpha(Lerp(from, to, elapsed / time));
    co_await NextFrame();
    if (number != fadeCount) co_return;
  }
  canvasGroup->SetAlpha(to);
  onComplete();
}

}  // namespace Qel
