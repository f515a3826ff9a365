#pragma once

#include <cstdint>
#include <string>

namespace Qel {

class Object;

// Who an object is. No two objects ever have the same id, so it stays meaningful after the object has gone.
struct ObjectId {
  static constexpr uint32_t SlotCount = 1u << 22;

  bool IsAlive() const { return generations[slot] == generation; }
  bool operator==(const ObjectId&) const = default;

  uint32_t slot = 0;  // unique among the living; 0 is nobody's
  uint32_t generation = 1;

 private:
  friend class Object;
  static uint32_t generations[SlotCount];  // untouched pages cost no memory
};

// Is called when the object that it watches is destroyed, however long that object's memory stays.
class DestroyCallback {
 public:
  DestroyCallback(const DestroyCallback&) = delete;
  DestroyCallback& operator=(const DestroyCallback&) = delete;

 protected:
  DestroyCallback() = default;
  ~DestroyCallback() { StopWatching(); }

  // `object` is alive. It replaces the object watched before.
  void Watch(const Object& object);
  void StopWatching();
  // The object has just been destroyed.
  virtual void OnWatchedDestroyed() = 0;

 private:
  friend class Object;
  DestroyCallback* next = nullptr;
  DestroyCallback** link = nullptr;  // the pointer that points here
};

// Whatever is referred to or waits: scene objects, components, assets, and plain classes that an Own holds.
//
// Destroyed is not freed. From its destruction on, every Ref to an object reads as empty; its memory stays until the
// end of that frame, and for as long as a task works on it. Main thread only.
class Object {
 public:
  Object();
  virtual ~Object();
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  ObjectId Identity() const { return identity; }
  bool IsAlive() const { return identity.IsAlive(); }
  // How the log names it.
  virtual std::string Describe() const;

 protected:
  // The last moment at which references to it work. Give back here what belongs to it: the destructor may come late.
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

// Keeps an object's memory, not its life.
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

// How owners (Own, AssetRef, the scene) end what they made with `new`.
class Lifetime {
 public:
  // Both of the following.
  static void End(Object& object);
  // Runs OnDestroy; what it throws is logged.
  static void RunOnDestroy(Object& object);
  // Empties all references, calls every DestroyCallback, and leaves the memory to the end of the frame.
  static void Retire(Object& object);

  // Frees what was retired and is not pinned. The frame does this last.
  static void FreeRetired();
  // How many objects are in memory, destroyed or not: for finding leaks.
  static size_t ObjectCount();
};

}  // namespace Qel
