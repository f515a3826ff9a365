/*
 * Moves a hole's radius from one value to another over time by writing to a material each frame.
 * StartWipeTransition stores the run and enables the component, and FrameStep follows the target's
 * centre and disables it at the end.
 */
#include "ui/framework/system/UIScreenWipe.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/gpu/Material.h"
#include "engine/ui/canvas/Graphic.h"

namespace Qel {

const Registered<UIScreenWipe> registered;

void UIScreenWipe::Fields(FieldVisitor& f) { f.Function("StopWipeTransition", &UIScreenWipe::StopWipeTransition); }

void UIScreenWipe::OnCreate() {
  Graphic& graphic = *object->Get<Graphic>();
  // The copy keeps the values written here out of other graphics with the same material.
  graphic.SetMaterial(graphic.GetMaterial()->Copy());
}

void UIScreenWipe::StartWipeTransition(Ref<RectTransform> target, float begin, float end, float seconds) {
  targetRect = target;
  radiusBegin = begin;
  radiusEnd = end;
  duration = seconds;
  nowTime = 0;
  SetEnabled(true);
}

void UIScreenWipe::StopWipeTransition() {
  SetRadius(0);
  targetRect = nullptr;
  SetEnabled(false);
}

void UIScreenWipe::FrameStep() {
  if (!targetRect || duration <= 0) return SetEnabled(false);
  Material& material = *object->Get<Graphic>()->GetMaterial();
  const Vec2 center = targetRect->ScreenBounds().Center();
  material.Set("_CenterX", center.x);
  material.Set("_CenterY", center.y);
  SetRadius(Lerp(radiusBegin, radiusEnd, Clamp01(nowTime / duration)));
  // Tested before time advances, so the frame that ends the run has already written exactly
  // radiusEnd.
  if (nowTime >= duration) SetEnabled(false);
  nowTime += Time::Delta();
}

void UIScreenWipe::SetRadius(float radius) const { object->Get<Graphic>()->GetMaterial()->Set("_Radius", radius); }

}  // namespace Qel
