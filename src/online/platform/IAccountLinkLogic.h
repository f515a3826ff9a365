#pragma once

#include <optional>

#include "engine/task/Task.h"
#include "online/user/AccountRecords.h"

namespace Qel {

// Ties the game's account to the person who is signed in to the platform, so that another device of theirs can take
// it over. PlatformServiceManager::AccountLink gives it. All but Authenticate need that one to have succeeded.
class IAccountLinkLogic {
 public:
  // Signs in, and has the home server confirm it.
  virtual Task<bool> Authenticate() = 0;
  // The account that this person has linked before.
  virtual Task<std::optional<AccountInfo>> GetLinkedAccountInfo() = 0;
  // Links the account that is logged in.
  virtual Task<bool> LinkAccount() = 0;
  // Makes the linked account this device's, from the next login on. False also if its code could not be stored.
  virtual Task<bool> MigrateAccount() = 0;

 protected:
  ~IAccountLinkLogic() = default;
};

}  // namespace Qel
