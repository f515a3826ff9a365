/*
 * Two parts that act on being enabled: one sets a scale and, after a while, another, and the other
 * switches on a list of components.
 */
#include "battle/loot/ItemTemplateParts.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

const Registered<ChangeScaleOnTime, EnableComponentsWhenEnabled> itemTemplatePartClasses;

}  // namespace

void ChangeScaleOnTime::Fields(FieldVisitor& f) {
  f("TargetTransform", targetTransform);
  f("FromScale", fromScale);
  f("ToScale", toScale);
  f("Time", time);
}

void ChangeScaleOnTime::OnEnable() {
  if (!targetTransform) return SetEnabled(false);
  targetTransform->SetLocalScale(fromScale);
  elapsedTime = 0;
}

// The scale jumps to the last value without a blend. The part then switches itself off, so that
// enabling it again starts it anew.
void ChangeScaleOnTime::FrameStep() {
  elapsedTime += Time::Delta();
  if (elapsedTime < time) return;
  if (targetTransform) targetTransform->SetLocalScale(toScale);
  SetEnabled(false);
}

void EnableComponentsWhenEnabled::Fields(FieldVisitor& f) { f("TargetComponents", targetComponents); }

void EnableComponentsWhenEnabled::OnEnable() {
  for (const Ref<Component>& component : targetComponents) {
    if (component) component->SetEnabled(true);
  }
}

}  // namespace Qel
