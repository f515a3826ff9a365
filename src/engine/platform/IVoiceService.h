#pragma once

#include <string>

#include "engine/object/Event.h"
#include "engine/task/Task.h"

namespace Qel {

// The service over which players talk: it records, transmits and plays their voices. The Platform owns it. A session
// lasts from Login to Logout, and is in one channel at most.
class IVoiceService : public Object {
 public:
  // Both fail if the service refuses the token. The home server has issued it.
  virtual Task<> Login(int64_t userId, std::string displayName, std::string token) = 0;
  virtual Task<> JoinChannel(std::string channel, std::string token) = 0;
  // Leaves the channel too, and raises no event.
  virtual void Logout() = 0;

  virtual void MuteMicrophone(bool mute) = 0;
  virtual void MuteOthers(bool mute) = 0;  // for this player only
  // Adjustments of the devices' own volumes, from -10 to 25.
  virtual void SetVolumes(int microphone, int speaker) = 0;

  // Of everybody in the channel, the player too.
  Event<int64_t> participantAdded;
  Event<int64_t> participantRemoved;
  Event<int64_t, bool> speechDetected;
  Event<> channelLost;  // the service has ended it
};

}  // namespace Qel
