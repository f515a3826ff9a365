/*
 * Drives a cover over the screen from one clock. Play sets the duration and restarts the clock,
 * FrameStep advances it, and ShowTime derives the number, the circle and the opacity from it.
 * WaitForCountdown watches the same clock, so Play has to come first.
 */
#include "battle/hud/audience/UIBattleViewModeCount.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {
const Registered<UIBattleViewModeCount> viewModeCountClass;
}

void UIBattleViewModeCount::Fields(FieldVisitor& f) {
  f("root", root);
  f("canvasGroup", canvasGroup);
  f("safeArea", safeArea);
  f("imageCircleLine", imageCircleLine);
  f("textCount", textCount.text);
  f("rootCauseOfDeath", rootCauseOfDeath);
  f("rootSpectator", rootSpectator);
  f("textCauseOfDeath", textCauseOfDeath);
}

void UIBattleViewModeCount::ReadyToPlay(const std::string& causeOfDeath) const {
  textCauseOfDeath->SetText(causeOfDeath);
  rootCauseOfDeath->SetActive(true);
  rootSpectator->SetActive(false);
}

void UIBattleViewModeCount::Play(int32_t startValue, InitialState state) {
  initialState = state;
  duration = state == InitialState::Fade ? FadeInEndTime : float(startValue);
  time = 0;
  root->SetActive(true);
  safeArea->SetActive(state == InitialState::Countdown);
  ShowTime();
}

Task<> UIBattleViewModeCount::WaitForCountdown() {
  while (root && IsShowing() && time < duration) co_await NextFrame();
}

void UIBattleViewModeCount::FrameStep() {
  if (!IsShowing()) return;
  time += Time::Delta();
  ShowTime();
}

void UIBattleViewModeCount::ShowTime() {
  if (initialState == InitialState::Fade) return canvasGroup->SetAlpha(Clamp01(time / FadeInEndTime));
  const float left = duration - time;
  // Rounding up keeps a number until its second is over: 2.3 seconds left show 3. While it fades
  // out the rest is negative, and the number stays 0.
  textCount.Set(std::max(0, int32_t(std::ceil(left))));
  imageCircleLine->SetFillAmount(left > 0 ? Repeat(time, 1) : 1);
  // Clamped to opaque while time is left. After that, 0.1 seconds past the end give 0.6, and at
  // 0.25 the root goes off, which also stops FrameStep.
  canvasGroup->SetAlpha(Clamp01(1 + left / FadeInEndTime));
  root->SetActive(left > -FadeInEndTime);
}

}  // namespace Qel
