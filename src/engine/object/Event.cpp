/*
 * Stores an event's listeners in a shared list that is copied on write: additions and selective
 * removals go through Editable, while a raise iterates over the list it already holds. Apart from
 * these lists, every Listener links itself into one chain across all events, which
 * TotalListenerCount walks. A listener whose owner is gone may linger in its list, so both counts
 * skip it.
 */
#include "engine/object/Event.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace Qel {

EventBase::Listener* EventBase::newestListener = nullptr;

EventBase::Listener::Listener() : older(std::exchange(newestListener, this)) {
  if (older) older->newer = this;
}

EventBase::Listener::~Listener() {
  (newer ? newer->older : newestListener) = older;
  if (older) older->newer = newer;
}

size_t EventBase::TotalListenerCount() {
  size_t count = 0;
  for (const Listener* listener = newestListener; listener; listener = listener->older) count += bool(listener->owner);
  return count;
}

void EventBase::Remove(ListenerId id) {
  std::erase_if(Editable(), [id](const auto& listener) { return listener->id == id; });
}

void EventBase::Remove(const Object* owner) {
  // A null owner matches the listeners whose owner is already destroyed, because an empty Ref
  // equals null.
  std::erase_if(Editable(), [owner](const auto& listener) { return listener->owner == owner; });
}

void EventBase::RemoveAll() { listeners.reset(); }

size_t EventBase::ListenerCount() const {
  return listeners ? std::ranges::count_if(*listeners, [](const auto& listener) { return bool(listener->owner); }) : 0;
}

ListenerId EventBase::Append(const Object* owner, std::shared_ptr<Listener> listener) {
  if (!owner) throw std::invalid_argument("a listener needs an owner");
  listener->owner = owner;
  // Counting starts at 1, so that 0 stays ListenerId::None.
  listener->id = ListenerId{++lastId};
  List& list = Editable();
  // Remove listeners whose owner is gone just before the list would grow. The amortised cost per listener is constant.
  if (list.size() == list.capacity()) std::erase_if(list, [](const auto& other) { return !other->owner; });
  return list.emplace_back(std::move(listener))->id;
}

void EventBase::ReportFailure(const Listener& listener) {
  Log::Failure("listener of " + (listener.owner ? listener.owner->Describe() : "a destroyed object"));
}

EventBase::List& EventBase::Editable() {
  // The count is 0 before the first listener and above 1 while a raise holds the list. The copy
  // duplicates only the pointers, so both lists share the same Listener objects.
  if (listeners.use_count() != 1) {
    listeners = std::allocate_shared<List>(RecyclingAllocator<List>(), listeners ? *listeners : List());
  }
  return *listeners;
}

}  // namespace Qel
