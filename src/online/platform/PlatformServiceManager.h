#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "engine/object/Own.h"
#include "online/platform/Achievements.h"
#include "online/platform/IAccountLinkLogic.h"

namespace Qel {

class GooglePlayGamesLinkLogicImpl;

// The game's access to the platform's push service, short links and games service. One of the managers. The boot never
// waits for these services, and the game runs without any that are unavailable.
class PlatformServiceManager : public Singleton<PlatformServiceManager>, public IGameSystem {
 public:
  enum class TokenStatus : int { None, WaitForReceive, Received, Sending, Success, Failed };

  void Setup() override;
  bool IsReady() const override { return isReady; }

  Ref<IAccountLinkLogic> AccountLink();

  // Asks once in a run, and not before the services have passed their check. From then on, every token that arrives
  // goes to the home server.
  void RequestFirebaseMessagingPermission();
  const std::string& NotificationToken() const { return notificationToken; }
  TokenStatus NotificationTokenStatus() const { return tokenStatus; }
  // Waits a while for a token, and sends it with the usual dialogs. Tells whether the server has taken it.
  Task<bool> SendNotificationToken();
  void ResetNotificationToken();
  void SubscribeTopic(std::string topic);
  void UnsubscribeTopic(std::string topic);

  std::vector<Achievements::AchievementData> GetAchievementSettings(Achievements::AchievementType type) const;
  Task<Achievements::AchievementStates> LoadAchievementStatus();
  Task<bool> UnlockAchievement(int achievementId) { return ReportAchievement(achievementId, IGamesService::Complete); }
  // Only a completion is reported, and only if it is not known to be complete.
  Task<bool> ReportAchievement(int achievementId, float progress);

  // Nothing if the service makes none. Fails with NetError if `url` is no absolute address.
  Task<std::optional<std::string>> CreateShortDynamicLink(std::string url);

  void Fields(FieldVisitor& f) override;

 private:
  void OnDestroy() override;
  Task<> StartServices();
  void OnTokenReceived(const std::string& token);
  void OnDynamicLinkReceived(const std::string& link);

  int waitTokenSec = 10;
  AssetRef<Achievements::AchievementSettings> achievementSettings;
  std::string shortLinkDomain;
  std::string applicationId;

  bool isReady = false;
  bool isInitializedFirebase = false;
  bool isRequestedFirebaseMessagingPermission = false;
  std::string notificationToken;
  TokenStatus tokenStatus = TokenStatus::None;
  Achievements::AchievementStates achievementStateDict;
  Own<GooglePlayGamesLinkLogicImpl> accountLinkLogic;
};

}  // namespace Qel
