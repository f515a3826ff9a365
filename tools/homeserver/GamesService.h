#pragma once

#include <chrono>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "tools/homeserver/Http.h"

namespace Qel::Serving {

// Simulates the platform's games service: it issues a sign-in code for a named person, which the home server can redeem
// once. The Service owns it, and lets only the owner of the server sign in. A restart forgets unredeemed codes.
class GamesService {
 public:
  static constexpr const char* SignInPath = "/games/sign-in/openid";

  Answer SignIn(const std::string& person);
  // The person's id, which is the same at every sign-in. Nothing for a code that is made up, used or old.
  std::optional<std::string> Redeem(std::string_view code);

 private:
  struct Issued {
    std::string codeHash;
    std::string personId;
    std::chrono::steady_clock::time_point end;
  };

  std::deque<Issued> open;
};

}  // namespace Qel::Serving
