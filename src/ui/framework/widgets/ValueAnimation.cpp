/*
 * Eases a number from one value to another over game time and hands it to SetValue, which writes
 * it to a text or a fill amount.
 */
#include "ui/framework/widgets/ValueAnimation.h"

#include <fmt/format.h>

#include "engine/frame/Time.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {

const Registered<TextCountingAnimation, ImageFillAnimation> registered;

void ValueAnimation::StartAnimation(float from, float to, float seconds) {
  fromValue = from;
  toValue = to;
  duration = seconds;
  now = 0;
}

void ValueAnimation::FrameStep() {
  now = std::min(now + Time::Delta(), duration);
  // From 0 to 100 in 2 seconds, after 0.5 the share is 0.15625, shown as "15%". A duration of 0
  // goes straight to the end, without a division by zero.
  SetValue(duration > 0 ? glm::mix(fromValue, toValue, glm::smoothstep(0.0f, duration, now)) : toValue);
  if (now >= duration) Destroy(Ref(this));
}

void TextCountingAnimation::SetValue(float value) { object->Get<Text>()->SetText(fmt::format("{}%", int(value))); }

void ImageFillAnimation::Start(const FillableGraphic& gauge, float to, float duration) {
  // Reuses a running animation, so two never compete for one gauge.
  gauge.object->GetOrAdd<ImageFillAnimation>()->StartAnimation(gauge.FillAmount(), to, duration);
}

void ImageFillAnimation::SetValue(float value) { object->Get<FillableGraphic>()->SetFillAmount(value); }

}  // namespace Qel
