#pragma once

#include <vector>

#include "core/Singleton.h"
#include "proto/Forward.h"

namespace Qel {

class HomePlayer;

// The gangs on the lobby's street: the player's own in the middle, and beside it those of up to two team mates. All of
// them go when its object is destroyed.
class HomeGangManager final : public Singleton<HomeGangManager> {
 public:
  // Brings what takes the player's touches.
  Task<> Setup();
  // The place of the player's own gang, or of a team mate's. It is empty until the caller gives it a gang.
  Ref<HomePlayer> Create(int64_t userId);
  void RemovePlayer(int64_t userId);
  // Null if that user's gang doesn't stand there.
  Ref<HomePlayer> GetHomePlayer(int64_t userId) const;
  const std::vector<Ref<HomePlayer>>& Players() const { return players; }

  Ref<HomePlayer> Own;
  Ref<SceneObject> UIRoot;  // behind all screens, for what floats beside the gangs

 private:
  // It keeps a lone gang company. Team mates who leave don't bring it back.
  void UpdateMascot();
  Task<> ShowMascot();

  Ref<SceneObject> mascot;
  std::vector<Ref<HomePlayer>> players;
};

}  // namespace Qel
