#pragma once

#include "online/platform/IAccountLinkLogic.h"

namespace Qel {

// The account link by way of the platform's games service. The PlatformServiceManager owns it.
class GooglePlayGamesLinkLogicImpl final : public Object, public IAccountLinkLogic {
 public:
  Task<bool> Authenticate() override;
  Task<std::optional<AccountInfo>> GetLinkedAccountInfo() override;
  Task<bool> LinkAccount() override;
  Task<bool> MigrateAccount() override;

 private:
  // Of the last sign-in that succeeded.
  std::optional<AccountInfo> accountInfo;
  std::string thirdPartyUserId;
};

}  // namespace Qel
