/*
 * Holds a group's settings and has the canvas read its tree again when one changes. Enabling,
 * disabling, animation and a new `interactable` also make the controls below show their state
 * anew, which the other two setters leave out.
 */
#include "engine/ui/canvas/CanvasGroup.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/controls/Selectable.h"

namespace Qel {

const Registered<CanvasGroup> registered;

// Climbs from group to group. A disabled group forbids nothing, and the search goes on above it,
// so it can't hide one further up that does.
bool CanvasGroup::AllowsInteraction(const SceneObject& object) {
  const Ref<CanvasGroup> group = object.GetInParents<CanvasGroup>(Inactive::Include);
  if (!group) return true;
  if (group->IsEnabled() && !group->interactable) return false;
  return !group->object->Parent() || AllowsInteraction(*group->object->Parent());
}

void CanvasGroup::Fields(FieldVisitor& f) {
  f("alpha", alpha);
  f("interactable", interactable);
  f("blocksRaycasts", blocksRaycasts);
}

void CanvasGroup::SetAlpha(float newAlpha) {
  if (std::exchange(alpha, Clamp01(newAlpha)) != Clamp01(newAlpha)) Canvas::MarkTreeChanged(*object);
}

void CanvasGroup::SetInteractable(bool on) {
  if (std::exchange(interactable, on) != on) Announce();
}

void CanvasGroup::SetBlocksRaycasts(bool on) {
  if (std::exchange(blocksRaycasts, on) != on) Canvas::MarkTreeChanged(*object);
}

void CanvasGroup::Announce() const {
  Canvas::MarkTreeChanged(*object);
  for (const Ref<Selectable>& control : object->GetAllInChildren<Selectable>()) control->ShowState();
}

}  // namespace Qel
