#pragma once

#include <unordered_map>
#include <vector>

#include "battle/protocol/NetworkShared.h"

namespace Qel {

class Bullet;

// The objects of one role, by the ids that the server gives out. The server and the client each have one.
class ObjectRegistry {
 public:
  void Add(NetworkShared& object) { objects[object.GetObjectId()] = &object; }

  // Empty if there is no such object, or it is no T.
  template <class T>
  Ref<T> Find(int32_t objectId) const {
    const auto found = objects.find(objectId);
    return found == objects.end() ? nullptr : found->second.As<T>();
  }

  // Destroys the spawned objects that have ended, and forgets them.
  void Sweep(std::vector<Ref<Bullet>>& bullets);

 private:
  std::unordered_map<int32_t, Ref<NetworkShared>> objects;
};

}  // namespace Qel
