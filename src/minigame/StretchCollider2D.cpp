/*
 * Copies the centre and size of the object's rectangle, with an offset added to the size, to its
 * box collider.
 */
#include "minigame/StretchCollider2D.h"

#include "engine/fields/Fields.h"
#include "engine/physics2d/Collider2D.h"
#include "engine/ui/layout/RectTransform.h"

namespace Qel {
namespace {

const Registered<StretchCollider2D> registered;

}  // namespace

void StretchCollider2D::Fields(FieldVisitor& f) {
  f("sizeOffset", sizeOffset);
  f("playOnlyOnce", playOnlyOnce);
}

void StretchCollider2D::FrameStep() {
  const Rect rect = RectTransform::Of(*object).LocalRect();
  object->Get<BoxCollider2D>()->SetBox(rect.Center(), rect.Size() + sizeOffset);
  // Switching itself off ends the stepping after one fit; a later change of the rectangle is then
  // not followed.
  if (playOnlyOnce) SetEnabled(false);
}

}  // namespace Qel
