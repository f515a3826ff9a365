/*
 * Takes a component through its life, from entering the indexes through waking, starting and
 * sleeping to its end. `activation` and the flags decide whether a transition applies, so
 * repeating one does nothing. An exception from a guarded step is reported, and the transition
 * goes on.
 */
#include "engine/scene/Component.h"

#include "engine/frame/Time.h"
#include "engine/scene/ComponentIndex.h"
#include "engine/scene/World.h"

namespace Qel {

void Component::SetEnabled(bool on) {
  enabled = on;
  if (on) {
    Wake();
  } else {
    Sleep();
  }
}

bool Component::Call(std::string_view function) {
  for (const auto& [name, call] : componentClass->Functions(*this)) {
    if (name != function) continue;
    call(*this);
    return true;
  }
  return false;
}

std::string Component::Describe() const {
  return object ? object->Path() + ":" + Object::Describe() : Object::Describe();
}

void Component::Guarded(void (Component::*step)()) {
  try {
    (this->*step)();
  } catch (...) {
    ComponentClass::ReportFailure(*this);
  }
}

void Component::EnterIndexes() {
  static uint64_t lastActivation = 0;
  if (activation != 0 || ending) return;
  activation = ++lastActivation;
  for (ComponentIndex* index : componentClass->Indexes(*this)) index->Insert(*this);
}

void Component::LeaveIndexes() {
  if (activation == 0) return;
  for (ComponentIndex* index : componentClass->Indexes(*this)) index->Remove(*this);
  activation = 0;
}

void Component::Wake() {
  // `created` is set before the calls, so a Wake from within OnCreate can't run it twice. The
  // `enabled` check comes later: a disabled component on an active object is created too.
  if (activation != 0 && !std::exchange(created, true)) {
    Guarded(&Component::Claim);
    Guarded(&Component::OnCreate);
  }
  if (awake || !enabled || activation == 0) return;
  awake = true;
  enabledInFrame = Time::FrameCount();
  // The first time, Start enters it in the running list; after that, waking does so at once.
  if (started) {
    componentClass->StartRunning(*this);
  } else {
    World::I().StartLater(*this);
  }
  Guarded(&Component::OnEnable);
}

void Component::Start() {
  if (!awake || std::exchange(started, true)) return;
  componentClass->StartRunning(*this);
  Guarded(&Component::OnStart);
}

void Component::Sleep() {
  if (!awake || (enabled && activation != 0)) return;
  awake = false;
  componentClass->StopRunning(*this);
  Guarded(&Component::OnDisable);
}

void Component::NotifyDestroy() {
  if (std::exchange(ending, true)) return;
  pendingDestroySelf = pendingDestroy = true;
  // Sleep returns early for an enabled component while `activation` is set, so the indexes must be
  // left first.
  LeaveIndexes();
  Sleep();
  if (!created) return;
  Lifetime::RunOnDestroy(*this);
  Guarded(&Component::Unclaim);
}

}  // namespace Qel
