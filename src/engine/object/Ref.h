#pragma once

#include <concepts>
#include <functional>
#include <stdexcept>
#include <typeinfo>

#include "engine/object/Object.h"

namespace Qel {

// Thrown when a reference is used whose target was destroyed or never set.
struct MissingObject : std::runtime_error {
  using runtime_error::runtime_error;
};
[[noreturn]] void ThrowMissing(const std::type_info& type);

// The Object behind a pointer to one of its classes or interfaces.
template <class T>
const Object* ObjectOf(const T* pointer) {
  if constexpr (std::derived_from<T, Object>) {
    return pointer;
  } else {
    return dynamic_cast<const Object*>(pointer);
  }
}

// A weak reference to an Object, or to one of its interfaces. Always store this instead of a pointer. It becomes empty
// when its target is destroyed, and using an empty one throws MissingObject. T may be incomplete where a Ref is only
// declared.
template <class T>
class Ref {
 public:
  constexpr Ref() = default;
  constexpr Ref(std::nullptr_t) {}
  template <class U>
    requires std::convertible_to<U*, T*>
  Ref(U* target) {
    if (const Object* object = ObjectOf(target)) *this = Ref(target, object->Identity());
  }
  template <class U>
    requires(!std::same_as<U, T> && std::convertible_to<U*, T*>)
  Ref(const Ref<U>& other) : Ref(other.Get(), other.Identity()) {}
  // For look-ups that know the id already.
  Ref(T* target, ObjectId identity) : target(target), identity(identity) {}

  explicit operator bool() const { return identity.IsAlive(); }
  // Returns null if the target was destroyed. Don't keep the pointer across a wait or a frame.
  T* Get() const { return identity.IsAlive() ? target : nullptr; }
  T& operator*() const { return *operator->(); }
  T* operator->() const {
    if (!identity.IsAlive()) [[unlikely]] {
      ThrowMissing(typeid(T));
    }
    return target;
  }

  // Empty if the target is not a U.
  template <class U>
  Ref<U> As() const {
    U* other = dynamic_cast<U*>(Get());
    return other ? Ref<U>(other, identity) : nullptr;
  }

  ObjectId Identity() const { return identity; }
  // Compares identities, so a Ref can be used as a key. Two Refs to different destroyed objects are unequal, although
  // each equals nullptr.
  template <class U>
  bool operator==(const Ref<U>& other) const {
    return identity == other.Identity();
  }
  template <class U>
  bool operator==(const U* other) const {
    return other ? identity == ObjectOf(other)->Identity() : !*this;
  }
  bool operator==(std::nullptr_t) const { return !*this; }

 private:
  T* target = nullptr;
  ObjectId identity;
};

template <class T>
Ref(T*) -> Ref<T>;

// Follows a chain of references, and returns null if any of them is empty: `Reach(battle, &StateBattle::cockpit,
// &Cockpit::hud)`. Each link is a field or a function that returns a Ref or a pointer. Don't store the result.
template <class Start, class... Links>
auto* Reach(const Start& start, Links... links) {
  const auto pointer = [](const auto& reference) {
    if constexpr (requires { reference.Get(); }) {
      return reference.Get();
    } else {
      return reference;
    }
  };
  if constexpr (sizeof...(Links) == 0) {
    return pointer(start);
  } else {
    return [](auto* here, auto next, auto... rest) {
      return here ? Reach(std::invoke(next, *here), rest...) : nullptr;
    }(pointer(start), links...);
  }
}

}  // namespace Qel

template <class T>
struct std::hash<Qel::Ref<T>> {
  size_t operator()(const Qel::Ref<T>& ref) const { return ref.Identity().slot; }
};
