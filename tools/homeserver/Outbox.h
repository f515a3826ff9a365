#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "proto/Forward.h"

namespace Qel::Serving {

struct Match;
struct Site;

// What a call or a step of the timetable sends out. It leaves when the changes are stored and the caller's answer is
// written, so nobody hears of what was rolled back. A push to the caller may still arrive before the answer is handled.
// Unless the client copes with that, what the caller must hear is left to the next step of the timetable.
class Outbox {
 public:
  // A user without a push channel misses it.
  void Push(int64_t userId, const ::Push& push);
  // Starts the battle server of a match. Whoever sends its players there looks first whether it still runs.
  void Start(Match match);

  // Does all of it, once. Doesn't throw.
  void Send(const Site& site);

 private:
  struct Letter {
    int64_t userId;
    std::string push;
  };

  std::vector<Letter> letters;
  std::vector<std::shared_ptr<const Match>> matches;
};

}  // namespace Qel::Serving
