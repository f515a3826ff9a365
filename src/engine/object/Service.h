#pragma once

#include "engine/object/Own.h"

namespace Qel {

// Keeps `service` until the engine shuts down. Services are destroyed in the reverse order of these calls.
void KeepUntilShutdown(Own<Object> service);

// The base class of a singleton that is not part of a scene. `Mixer::I()` creates it on first use, and the engine's
// shutdown destroys it. Keep a module's state in a service, not in statics, so that every test starts clean.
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
  // Returns the instance if it exists, without creating it.
  static Ref<T> IfCreated() { return instance; }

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
    if (T* service = T::IfCreated().Get()) (service->*function)();
  };
}

}  // namespace Qel
