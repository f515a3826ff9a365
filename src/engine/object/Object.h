#pragma once

#include <cstdint>
#include <string>

#include "engine/base/Recycled.h"

namespace Qel {

class Object;

// The identity of an object. Ids are never reused, so an id is still valid to compare after the object is destroyed.
struct ObjectId {
  static constexpr uint32_t SlotCount = 1u << 22;

  bool IsAlive() const { return generations[slot] == generation; }
  bool operator==(const ObjectId&) const = default;

  uint32_t slot = 0;  // unique among live objects; 0 means no object
  uint32_t generation = 1;

 private:
  friend class Object;
  static uint32_t generations[SlotCount];  // untouched pages cost no memory
};

// Is notified when the object that it watches is destroyed, which may be earlier than its memory is freed.
class DestroyCallback {
 public:
  DestroyCallback(const DestroyCallback&) = delete;
  DestroyCallback& operator=(const DestroyCallback&) = delete;

 protected:
  DestroyCallback() = default;
  ~DestroyCallback() { StopWatching(); }

  // Starts watching `object`, which must be alive, and stops watching the previous one.
  void Watch(const Object& object);
  void StopWatching();
  // The object has just been destroyed.
  virtual void OnWatchedDestroyed() = 0;

 private:
  friend class Object;
  DestroyCallback* next = nullptr;
  DestroyCallback** link = nullptr;  // the pointer that points here
};

// The base class of everything that a Ref or a task can refer to: scene objects, components, assets, and plain classes
// held by an Own.
//
// Destroying an object does not free it. Every Ref to it becomes empty at once, but its memory stays valid until the
// end of the frame, and while a task is using it. Main thread only.
class Object : public RecycledObject {
 public:
  Object();
  virtual ~Object();
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  ObjectId Identity() const { return identity; }
  bool IsAlive() const { return identity.IsAlive(); }
  // Returns the object's name for log messages.
  virtual std::string Describe() const;

 protected:
  // Called on destruction, while references to the object still work. Release resources here, because the C++
  // destructor may run much later.
  virtual void OnDestroy() {}

 private:
  friend class Lifetime;
  friend class DestroyCallback;
  friend class Pin;
  friend class TreeCopier;

  void Expire();
  void QueueFreeIfUnused() const;

  const ObjectId identity;
  mutable DestroyCallback* callbacks = nullptr;
  mutable uint32_t pins = 0;
  mutable uint32_t copyIndex = 0;  // while a tree is copied: where this object's copy is noted
  mutable bool queuedToFree = false;
};

// Keeps an object's memory from being freed. The object can still be destroyed.
class Pin {
 public:
  Pin() = default;
  ~Pin() { Reset(); }
  Pin(const Pin&) = delete;
  Pin& operator=(const Pin&) = delete;

  void Reset(const Object* next = nullptr) {
    if (next) ++next->pins;
    if (object && --object->pins == 0) object->QueueFreeIfUnused();
    object = next;
  }
  const Object* Get() const { return object; }

 private:
  const Object* object = nullptr;
};

// The functions with which owners (Own, AssetRef, the scene) destroy the objects that they created with `new`.
class Lifetime {
 public:
  // Calls RunOnDestroy and then Retire.
  static void End(Object& object);
  // Runs OnDestroy; what it throws is logged.
  static void RunOnDestroy(Object& object);
  // Empties all references, calls every DestroyCallback, and queues the memory to be freed at the end of the frame.
  static void Retire(Object& object);

  // Frees the retired objects that are not pinned. This is the last thing that a frame does.
  static void FreeRetired();
  // How many objects are in memory, destroyed or not: for finding leaks.
  static size_t ObjectCount();
};

}  // namespace Qel
