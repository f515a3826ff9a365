#pragma once

#include "engine/platform/IGamesService.h"

namespace Qel {

// The games service of a machine that has none: the local home server issues the code for the person that --person
// names, and achievements stay in the preferences. The sign-in fails with any other home server, and with another
// user's. The Platform owns it.
class LocalGamesService final : public IGamesService {
 public:
  Task<std::optional<std::string>> SignIn(std::string scope) override;
  Task<std::vector<GamesAchievement>> LoadAchievements() override;
  Task<bool> ReportProgress(std::string achievementId, double progress) override;

 private:
  std::string AchievementsKey() const { return "LocalAchievements " + signedIn; }
  std::vector<std::string> Completed() const;

  std::string signedIn;  // the person's name
};

}  // namespace Qel
