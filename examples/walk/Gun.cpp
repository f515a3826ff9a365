/*
 * OnShot is exposed by name, and asks the Gaze above it for the target when it is called; if that
 * is gone, nothing is hit.
 */
#include "examples/walk/Gun.h"

#include "engine/animation/Animator.h"
#include "engine/fields/Fields.h"
#include "examples/walk/Gaze.h"

namespace Qel {
namespace {

const Registered<Gun> registered;

}  // namespace

void Gun::Fields(FieldVisitor& f) { f.Function("OnShot", &Gun::OnShot); }

void Gun::OnShot() {
  if (const Ref<SceneObject> target = object->GetInParents<Gaze>()->Target()) {
    target->Get<Animator>()->SetTrigger("hit");
  }
}

}  // namespace Qel
