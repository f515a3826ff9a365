#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/object/Ref.h"

namespace Qel {

// Names one registration with an Event.
enum class ListenerId : uint32_t { None };

// The part of Event that doesn't depend on the argument types.
class EventBase {
 public:
  EventBase() = default;
  EventBase(const EventBase&) = delete;
  EventBase& operator=(const EventBase&) = delete;

  void Remove(ListenerId id);
  // Removes all listeners of this owner.
  void Remove(const Object* owner);
  void RemoveAll();
  size_t ListenerCount() const;
  // How many listeners of all events still have their owner: for finding leaks.
  static size_t TotalListenerCount();

 protected:
  struct Listener {
    Listener();
    virtual ~Listener();
    Ref<const Object> owner;
    ListenerId id = ListenerId::None;
    Listener* older = nullptr;  // links the listeners of all events
    Listener* newer = nullptr;
  };
  // Copy on write: a raise keeps the list that it started with, and a change during the raise creates a new list.
  using List = RecycledVector<std::shared_ptr<Listener>>;

  ListenerId Append(const Object* owner, std::shared_ptr<Listener> listener);
  static void ReportFailure(const Listener& listener);

  std::shared_ptr<List> listeners;

 private:
  List& Editable();

  static Listener* newestListener;
  uint32_t lastId = 0;
};

// Calls its listeners in the order in which they were added. A listener is removed when its owner is destroyed, so
// there is no need to unsubscribe. Listeners may throw, and may be added or removed during a raise.
//
//   button->clicked.Add(this, &Shop::OnBuy);
//   slider->changed.Add(this, [this](float value) { ... });
//   button->clicked.Add(this, [](Shop& self) -> Task<> { ... });  // one that waits gets its owner, and captures
//   nothing
template <class... Args>
class Event : public EventBase {
 public:
  // `function` takes the arguments or none of them, with or without the owner before them.
  template <class Owner, class Function>
  ListenerId Add(Owner* owner, Function function) {
    auto listener = std::allocate_shared<TypedListener>(RecyclingAllocator<TypedListener>());
    listener->call = [owner, function = std::move(function)]([[maybe_unused]] Args... args) mutable {
      if constexpr (std::invocable<Function&, Args&...>) {
        (void)std::invoke(function, args...);
      } else if constexpr (std::invocable<Function&, Owner&, Args&...>) {
        (void)std::invoke(function, *owner, args...);
      } else if constexpr (std::invocable<Function&>) {
        (void)std::invoke(function);
      } else {
        (void)std::invoke(function, *owner);
      }
      (void)owner;
    };
    return Append(ObjectOf(owner), std::move(listener));
  }

  void operator()(Args... args) const {
    const std::shared_ptr<const List> called = listeners;
    if (!called) return;
    for (const auto& listener : *called) {
      if (!listener->owner) continue;
      try {
        static_cast<TypedListener&>(*listener).call(args...);
      } catch (...) {
        ReportFailure(*listener);
      }
    }
  }

 private:
  struct TypedListener : Listener {
    std::function<void(Args...)> call;
  };
};

}  // namespace Qel
