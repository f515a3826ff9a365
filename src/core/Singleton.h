#pragma once

#include "engine/base/TypeName.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Search.h"

namespace Qel {

// The base class of a manager that lives in a scene. The first instance stays; a later one destroys its own object.
template <class T>
class Singleton : public Component {
 public:
  // Empty if no active object has one. It may be found before its own OnCreate has run.
  static Ref<T> I() {
    if (!IsValid()) instance = FindObjectOfType<T>();
    return instance;
  }
  // Never searches: false until one was created, or found by I().
  static bool IsValid() { return instance && !instance->IsPendingDestroy(); }

 private:
  void Claim() final {
    if (!IsValid()) {
      instance = static_cast<T*>(this);
    } else if (instance != this) {
      Destroy(object);
    }
  }
  void Unclaim() final {
    if (instance == this) instance = nullptr;
  }

  static inline Ref<T> instance;
};

// A singleton that makes its own object when there is none. That object doesn't survive scene loads.
template <class T>
class CreatableSingleton : public Singleton<T> {
 public:
  static Ref<T> I() {
    const Ref<T> present = Singleton<T>::I();
    return present ? present : SceneObject::Create(TypeName(typeid(T)))->Add<T>();
  }
};

}  // namespace Qel
