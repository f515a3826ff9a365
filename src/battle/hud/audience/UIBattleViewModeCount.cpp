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
  f("canvasGroup", canvasGroup);
  f("imageCircleLine", imageCircleLine);
  f("textCount", textCount.text);
  f("textCauseOfDeath", textCauseOfDeath);
}

Task<> UIBattleViewModeCount::FadeIn(std::string causeOfDeath, int32_t seconds) {
  textCauseOfDeath->SetText(causeOfDeath);
  textCount.Set(seconds);
  return FadeTo(1).EndWith(this);
}

Task<> UIBattleViewModeCount::CountDown(int32_t seconds) {
  for (float elapsed = 0; elapsed < float(seconds); elapsed += Time::Delta()) {
    textCount.Set(seconds - int32_t(elapsed));
    imageCircleLine->SetFillAmount(Repeat(elapsed, 1));
    co_await NextFrame();
  }
  canvasGroup->SetBlocksRaycasts(false);
  co_await FadeTo(0).EndWith(this);
}

Task<> UIBattleViewModeCount::FadeTo(float alpha) {
  while (canvasGroup->Alpha() != alpha) {
    co_await NextFrame();
    canvasGroup->SetAlpha(MoveTowards(canvasGroup->Alpha(), alpha, Time::Delta() / FadeSeconds));
  }
}

}  // namespace Qel
