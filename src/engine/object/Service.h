#pragma once

#include "engine/object/Own.h"

namespace Qel {

// Keeps `service` until the engine shuts down; services end in the reverse order of these calls.
void KeepUntilShutdown(Own<Object> service);

// The base of an Object of which there is one, outside every scene: `Mixer::I()` makes it on first use, and the
// engine's shutdown ends it. Keep a module's state in one, not in statics: then every test starts afresh.
template <class T, class Base = Object>
class Service : public Base {
 public:
  static Ref<T> I() {
    if (!instance) {
      Own<T> made = MakeOwn<T>();
      instance = made.Get();
      KeepUntilShutdown(std::move(made));
    }
    return instance;
  }
  // Doesn't make it.
  static Ref<T> IfMade() { return instance; }

 protected:
  using Base::Base;

 private:
  static inline Ref<T> instance;
};

// For a FramePass that calls a service's function, and costs nothing while nobody uses that service:
//   const FramePass mixing(FrameStage::Sound, "Mixer", PassOf(&Mixer::Mix));
template <class T>
auto PassOf(void (T::*function)()) {
  return [function] {
    if (T* service = T::IfMade().Get()) (service->*function)();
  };
}

}  // namespace Qel
