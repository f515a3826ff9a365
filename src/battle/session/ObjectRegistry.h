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

  void Remove(int32_t objectId) { objects.erase(objectId); }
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

// The players that `test` accepts, in their order.
template <class Player, class Test>
std::vector<Ref<Player>> PlayersWhere(std::vector<Ref<Player>> players, Test test) {
  std::erase_if(players, [&](const Ref<Player>& player) { return !test(*player); });
  return players;
}

}  // namespace Qel
