/*
 * Fades a Volume's weight along the curve of an in or out phase. Begin selects the phase and
 * writes its first weight, then FrameStep advances the time until Apply reaches the end and clears
 * running, which means idle.
 */
#include "render/effects/InOutPostProcess.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/volume/Volume.h"

namespace Qel {

const Registered<InOutPostProcess> registered;

void InOutPostProcess::Phase::Fields(FieldVisitor& f) {
  f("duration", duration);
  f("curve", curve);
}

void InOutPostProcess::Fields(FieldVisitor& f) {
  f("playInWhenEnabled", playInWhenEnabled);
  f("ignoreParentEnableWhenDisabled", ignoreParentEnableWhenDisabled);
  f("in", in);
  f("out", out);
}

void InOutPostProcess::OnEnable() {
  if (playInWhenEnabled) Begin(in);
}

// Ignores the reset argument: a phase starts from 0 even if it interrupts the other.
void InOutPostProcess::PlayIn(bool) { Begin(in); }

void InOutPostProcess::PlayOut(bool, int) {
  // Detached, the fade no longer depends on the parent being active, and Apply destroys the object
  // when it ends.
  if (ignoreParentEnableWhenDisabled) object->SetParent(nullptr);
  Begin(out);
}

void InOutPostProcess::Begin(const Phase& phase) {
  running = &phase;
  time = 0;
  Apply();
}

void InOutPostProcess::FrameStep() {
  if (!running) return;
  time += Time::Delta();
  Apply();
}

void InOutPostProcess::Apply() {
  // A duration of 0 is over at once, so the division below is not reached.
  const bool isOver = time >= running->duration;
  if (const Ref<Volume> volume = object->Get<Volume>()) {
    volume->weight = running->curve.Evaluate(isOver ? 1 : time / running->duration);
  }
  if (!isOver) return;
  if (running == &out && ignoreParentEnableWhenDisabled) Destroy(object);
  running = nullptr;
}

}  // namespace Qel
