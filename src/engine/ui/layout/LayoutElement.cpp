/*
 * Lets an object replace the sizes that its content asks for, or stay out of its parent's group.
 * Measuring passes the content's sizes through Override, and groups ask TakesPart when they list
 * their members.
 */
#include "engine/ui/layout/LayoutElement.h"

namespace Qel {

const Registered<LayoutElement> registered;

bool LayoutElement::TakesPart(const SceneObject& child) {
  const Ref<LayoutElement> element = child.Get<LayoutElement>();
  return child.IsActiveSelf() && !(element && element->IsEnabled() && element->ignoreLayout);
}

void LayoutElement::Fields(FieldVisitor& f) {
  f("minWidth", min.x);
  f("minHeight", min.y);
  f("preferredWidth", preferred.x);
  f("preferredHeight", preferred.y);
  f("flexibleWidth", flexible.x);
  f("flexibleHeight", flexible.y);
  f("ignoreLayout", ignoreLayout);
}

void LayoutElement::SetIgnoreLayout(bool ignore) {
  if (std::exchange(ignoreLayout, ignore) != ignore) MarkWithParent();
}

LayoutSizes LayoutElement::Override(int axis, LayoutSizes sizes) const {
  if (preferred[axis] >= 0) sizes = {std::min(sizes.min, preferred[axis]), preferred[axis], sizes.flexible};
  // The minimum is applied last and wins: with a preferred size of 30 and a minimum of 50, both
  // become 50.
  if (min[axis] >= 0) sizes = {min[axis], std::max(sizes.preferred, min[axis]), sizes.flexible};
  if (flexible[axis] >= 0) sizes.flexible = flexible[axis];
  return sizes;
}

// The parent is marked separately because a child that has just begun to ignore the layout no
// longer leads up to it, yet its siblings must close the gap.
void LayoutElement::MarkWithParent() const {
  MarkLayout();
  if (const Ref<SceneObject> parent = object->Parent()) Layout::MarkForRebuild(*parent);
}

}  // namespace Qel
