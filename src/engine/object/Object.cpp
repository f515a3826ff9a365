/*
 * Gives each object an id made of a slot and a generation, and splits its end into two steps.
 * Retire first makes the id stale, notifies the watchers and queues the object; FreeRetired later
 * deletes what is queued and not pinned. A pinned object stays out of the queue until its last Pin
 * lets go, which calls QueueFreeIfUnused again.
 */
#include "engine/object/Object.h"

#include <cstdlib>
#include <stdexcept>
#include <vector>

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "engine/frame/Frame.h"

namespace Qel {
namespace {

struct Registry {
  std::vector<uint32_t> freeSlots;
  // Slot 0 is never handed out. Its counter stays 0 while a default ObjectId has generation 1, so
  // an empty id is never alive.
  uint32_t nextSlot = 1;
  std::vector<const Object*> retired;
  size_t objectCount = 0;
};

// Never destroyed: a static may still own an object when the program ends.
Registry& TheRegistry() {
  static auto* registry = new Registry;
  return *registry;
}

uint32_t TakeSlot() {
  Registry& registry = TheRegistry();
  if (registry.freeSlots.empty()) {
    if (registry.nextSlot == ObjectId::SlotCount) throw std::length_error("too many objects");
    return registry.nextSlot++;
  }
  const uint32_t slot = registry.freeSlots.back();
  registry.freeSlots.pop_back();
  return slot;
}

constexpr int Last = 1000;
const FramePass freeing(FrameStage::Destruction, "Memory", &Lifetime::FreeRetired, Last);
const FramePass freeingAtTheEnd(FrameStage::Shutdown, "Memory", &Lifetime::FreeRetired, ShutdownOrder::Memory);

}  // namespace

uint32_t ObjectId::generations[SlotCount];

// The list runs through the callbacks themselves. Each one knows the pointer that leads to it,
// either the object's head or its neighbour's next, so it can unlink without a search.
void DestroyCallback::Watch(const Object& object) {
  StopWatching();
  next = object.callbacks;
  link = &object.callbacks;
  if (next) next->link = &next;
  object.callbacks = this;
}

void DestroyCallback::StopWatching() {
  if (!link) return;
  *link = next;
  if (next) next->link = link;
  link = nullptr;
}

Object::Object()
    : identity([] {
        const uint32_t slot = TakeSlot();
        // The first object in a slot gets generation 1, Expire raises the counter to 2, and the
        // next object there gets 3. An old id therefore never matches again.
        return ObjectId{slot, ++ObjectId::generations[slot]};
      }()) {
  ++TheRegistry().objectCount;
}

Object::~Object() {
  if (IsAlive()) {  // it was on the stack or a member, or its constructor threw
    // Set before Expire, so that a Pin released by a callback can't queue an object that is
    // already being destructed.
    queuedToFree = true;
    Expire();
  }
  if (pins > 0) {
    Log::Error("an object was freed while a task works on it: hold it in an Own");
    std::abort();
  }
  --TheRegistry().objectCount;
}

std::string Object::Describe() const { return TypeName(typeid(*this)); }

void Object::Expire() {
  // A slot whose generation counter has wrapped is not reused, so that ids stay unique.
  if (++ObjectId::generations[identity.slot] != 0) TheRegistry().freeSlots.push_back(identity.slot);
  // Reads the head afresh each time, because a callback may unlink others. It is unlinked before
  // the call, so it is free to watch another object.
  while (DestroyCallback* callback = callbacks) {
    callback->StopWatching();
    callback->OnWatchedDestroyed();
  }
}

void Object::QueueFreeIfUnused() const {
  if (pins > 0 || queuedToFree || IsAlive()) return;
  queuedToFree = true;
  TheRegistry().retired.push_back(this);
}

void Lifetime::End(Object& object) {
  RunOnDestroy(object);
  Retire(object);
}

void Lifetime::RunOnDestroy(Object& object) {
  try {
    object.OnDestroy();
  } catch (...) {
    Log::Failure(object.Describe());
  }
}

void Lifetime::Retire(Object& object) {
  // OnDestroy may already have ended this object, and a second Expire would hand out its slot
  // twice.
  if (!object.IsAlive()) return;
  object.Expire();
  object.QueueFreeIfUnused();
}

void Lifetime::FreeRetired() {
  auto& retired = TheRegistry().retired;
  for (size_t i = 0; i < retired.size(); ++i) {  // a destructor may retire more objects
    const Object* object = retired[i];
    if (object->pins == 0) {
      delete object;
    } else {
      // It was pinned after it was queued. Clearing the flag lets the last Pin queue it again.
      object->queuedToFree = false;
    }
  }
  retired.clear();
  constexpr size_t UsualCount = 4096;
  if (retired.capacity() > UsualCount) retired.shrink_to_fit();  // after a whole stage was unloaded
}

size_t Lifetime::ObjectCount() { return TheRegistry().objectCount; }

}  // namespace Qel
