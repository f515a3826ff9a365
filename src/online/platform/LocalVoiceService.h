#pragma once

#include <map>

#include "engine/platform/IVoiceService.h"

namespace Qel {

// The voice service of a machine that has none: the local home server tells who is in a channel and who speaks. No
// sound is recorded or played; --speaks says when the player speaks. With any other home server the login fails. The
// Platform owns it.
class LocalVoiceService final : public IVoiceService {
 public:
  Task<> Login(int64_t userId, std::string displayName, std::string token) override;
  Task<> JoinChannel(std::string channel, std::string token) override;
  void Logout() override;
  void MuteMicrophone(bool mute) override { isMuted = mute; }
  void MuteOthers(bool) override {}
  void SetVolumes(int, int) override {}

 private:
  // Tells how the player is, and learns who else is there.
  Task<> Exchange(std::string state);
  Task<> Follow();
  void Take(const std::map<int64_t, bool>& now);
  bool Speaks() const;

  bool isMuted = false;
  std::string joinToken;
  std::map<int64_t, bool> participants;  // by user: whether they speak
  Task<> following;
};

}  // namespace Qel
