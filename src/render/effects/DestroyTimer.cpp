/*
 * Counts scaled frame time and, once it reaches the duration, suspends a cached effect for reuse
 * or destroys its object.
 */
#include "render/effects/DestroyTimer.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/SceneObject.h"

namespace Qel {
namespace {

const Registered<DestroyTimer> registered;

}  // namespace

void DestroyTimer::Fields(FieldVisitor& f) { f("duration", duration); }

void DestroyTimer::FrameStep() {
  currentTime += Time::Delta() * timeScale;
  if (currentTime >= duration) End();
}

// Without Play, a reused effect would go on from its old time.
void DestroyTimer::Resume() {
  Recyclable::Resume();
  Play();
}

void DestroyTimer::End() {
  if (IsCached()) {
    Suspend();
  } else {
    Destroy(object);
  }
}

}  // namespace Qel
