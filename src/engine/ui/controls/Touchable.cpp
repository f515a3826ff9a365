#include "engine/ui/controls/Touchable.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/events/EventSystem.h"

namespace Qel {

// Raycasts at the point, then checks that the hit belongs to the object and that its control would
// accept a press.
bool IsTouchable(const SceneObject& object, Vec2 screenPoint) {
  const Ref<SceneObject> hit = Canvas::Raycast(screenPoint).object;
  const Ref<Selectable> control = object.GetInParents<Selectable>();
  if (!hit || (control && !control->IsInteractable())) return false;
  if (control && EventSystem::I()->IsTooSoon(screenPoint)) return false;
  // The second case is a caption: the hit is elsewhere on the same control.
  return hit->IsBelow(object) || (control && hit->GetInParents<Selectable>() == control);
}

}  // namespace Qel
