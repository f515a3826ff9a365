#pragma once

#include <chrono>
#include <deque>
#include <optional>
#include <string>
#include <string_view>

#include "tools/homeserver/Http.h"

namespace Qel::Serving {

// Simulates the platform's games service: it issues a sign-in code for a named person, which the home server can redeem
// once. It asks for no password. The Service owns it; a restart forgets unredeemed codes.
class GamesService {
 public:
  static constexpr const char* SignInPath = "/games/sign-in/openid";

  // The body is the person's name.
  Answer SignIn(const Question& question);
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
