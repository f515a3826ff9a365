#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/task/Task.h"

namespace Qel {

struct GamesAchievement {
  std::string id;
  bool completed = false;
};

// The platform's service that knows who the person at the device is, and keeps their achievements. The Platform owns
// it. It may never answer: nothing that the game needs should wait for it.
class IGamesService : public Object {
 public:
  static constexpr double Complete = 100;  // of a progress

  // May show a screen of its own. Returns a code that proves the person to a server, once and for `scope`; nothing if
  // the sign-in was refused or has failed.
  virtual Task<std::optional<std::string>> SignIn(std::string scope) = 0;
  // Both are about the person who has signed in: before that, there are none, and a report fails.
  virtual Task<std::vector<GamesAchievement>> LoadAchievements() = 0;
  virtual Task<bool> ReportProgress(std::string achievementId, double progress) = 0;
};

}  // namespace Qel
