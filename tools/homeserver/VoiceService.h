#pragma once

#include <chrono>
#include <map>
#include <string>

#include "tools/homeserver/Http.h"

namespace Qel::Serving {

// Simulates the service over which a team's members talk: it tells the clients in a channel who is there and who
// speaks. No sound passes through it. The Service owns it; a restart ends all channels.
class VoiceService {
 public:
  static constexpr const char* LoginPath = "/voice/login";
  static constexpr const char* ChannelPath = "/voice/channel";

  // Tokens for the home server's answers. A user's new login ends the one before.
  std::string IssueLogin(int64_t userId);
  std::string IssueJoin(int64_t userId, std::string channel);

  // The body is the login token.
  Answer Login(const Question& question);
  // The body is a join token and "speaks", "silent" or "leaves", each in a line of its own. Clients repeat it a few
  // times a second. The answer has a line for everybody in the channel: the user's id, and "speaks" or "silent".
  Answer Exchange(const Question& question);

 private:
  struct Client {
    std::string loginHash;
    bool isLoggedIn = false;
    std::string joinHash;
    std::string channel;
    bool speaks = false;
    std::chrono::steady_clock::time_point lastHeard;
  };

  std::map<int64_t, Client> clients;  // by user
};

}  // namespace Qel::Serving
