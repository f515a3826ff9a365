/*
 * Runs the moving parts of the battle's views: values that glide to a target, numbers that are
 * formatted on change, and tweens that play as a group.
 */
#include "battle/hud/HudParts.h"

#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/tween/Tweener.h"

namespace Qel {
namespace {

const Registered<TweenSet> registered;

}  // namespace

float AnimationValue::Advance(float newTarget, float duration, float deltaTime) {
  if (target != newTarget) {
    // A new target in mid-run starts from the value now shown. From 0 to 10 in 2 seconds, a first
    // step of 0.5 gives 2.5.
    previous = target ? current : newTarget;
    target = newTarget;
    timer = duration;
  }
  // With a duration of 0 the timer is 0 here, so the division is never reached.
  timer = std::max(timer - deltaTime, 0.0f);
  return current = timer > 0 ? Lerp(previous, newTarget, 1 - timer / duration) : newTarget;
}

void NumberText::Set(int32_t value, std::string_view pattern) {
  if (std::exchange(shown, value) != value) text->SetText(FormatValue(value, pattern));
}

void TweenSet::Fields(FieldVisitor& f) { f("playsWhenShown", playsWhenShown); }

void TweenSet::OnEnable() {
  if (playsWhenShown) return Play();
  for (const Ref<Tweener>& tween : tweens) {
    if (!tween->IsEnabled()) continue;
    tween->Sample(1);
    tween->Stop();
  }
}

void TweenSet::Play() {
  // The list is kept once it has tweens, so those added below the object later are left out.
  if (tweens.empty()) {
    tweens = object->GetAllInChildren<Tweener>(Inactive::Include);
    std::erase_if(tweens, [this](const Ref<Tweener>& tween) {
      return tween->object->GetInParents<TweenSet>(Inactive::Include).Get() != this;
    });
  }
  for (const Ref<Tweener>& tween : tweens) tween->PlayFromBeginning();
}

}  // namespace Qel
