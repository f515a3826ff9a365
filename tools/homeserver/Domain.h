#pragma once

#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// One subject of the home server, such as the teams. A static object in its file adds its handlers:
//   const Domain teams([](Handlers& handlers) { handlers.Add(Access::Player, CreateTeam); });
class Domain {
 public:
  explicit Domain(void (*add)(Handlers& handlers)) { All().push_back(add); }

  static Handlers Collect() {
    Handlers handlers;
    for (const auto add : All()) add(handlers);
    return handlers;
  }

 private:
  static std::vector<void (*)(Handlers&)>& All() {
    static std::vector<void (*)(Handlers&)> all;
    return all;
  }
};

}  // namespace Qel::Serving
