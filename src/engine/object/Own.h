#pragma once

#include <concepts>
#include <utility>

#include "engine/object/Ref.h"

namespace Qel {

// The unique owner of an Object that is not part of a scene, like std::unique_ptr. MakeOwn creates one. Resetting it
// destroys the object.
template <class T>
class Own {
 public:
  Own() = default;
  Own(std::nullptr_t) {}
  Own(Own&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
  template <std::derived_from<T> U>
  Own(Own<U>&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
  Own& operator=(Own other) noexcept {
    std::swap(object, other.object);
    return *this;
  }
  ~Own() { Reset(); }

  void Reset() {
    if (Object* ending = std::exchange(object, nullptr)) Lifetime::End(*ending);
  }

  explicit operator bool() const { return object; }
  T* Get() const { return static_cast<T*>(object); }
  T& operator*() const { return *operator->(); }
  T* operator->() const {
    if (!object) ThrowMissing(typeid(T));
    return Get();
  }

 private:
  template <class>
  friend class Own;
  template <class U, class... Args>
  friend Own<U> MakeOwn(Args&&...);

  Object* object = nullptr;  // not T*, so that T may be incomplete where an Own is only declared
};

template <class T, class... Args>
Own<T> MakeOwn(Args&&... args) {
  Own<T> own;
  own.object = new T(std::forward<Args>(args)...);
  return own;
}

}  // namespace Qel
