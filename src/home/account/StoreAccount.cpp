/*
 * Writes a newly issued account to the device, and can try out beforehand whether a write works at
 * all. Try turns a failed write into a value, so that a dialog can be awaited before the code goes
 * on.
 */
#include "home/account/StoreAccount.h"

#include "engine/base/Log.h"
#include "engine/task/Combine.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/masterdata/texts/Texts.h"
#include "online/user/UserManager.h"
#include "shell/storage/HomeStorage.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {

Task<> StoreAccount(std::string userCode, int64_t userId) {
  for (;;) {
    const Outcome<void> stored = co_await Try(UserManager::I()->CreatedUser(userCode, userId));
    if (stored) co_return;
    // Not a disk error, so a retry can't help.
    if (stored.FailedWith<std::invalid_argument>()) std::rethrow_exception(stored.failure);
    Log::Warning("the account can't be stored: {}", Log::Describe(stored.failure));
    // The loop waits here until the dialog ends, so each new attempt follows an answer from the
    // player.
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::ACCOUNT_STORE_FAILED),
                                                 std::string(SystemTextMaster::GetText(SystemTextId::Retry)),
                                                 UI::Canvas::System);
  }
}

Task<bool> CheckRoomForAccount() {
  const std::filesystem::path trial = HomeStorage::PathOf("TRIAL");
  const Outcome<void> stored = co_await Try(HomeStorage::SaveString(trial, {}));
  // The trial file goes whatever the outcome, since a failed write may have left part of it
  // behind.
  HomeStorage::RemoveFile(trial);
  if (stored) co_return true;
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::ACCOUNT_STORE_NO_ROOM), UI::Canvas::System);
  co_return false;
}

}  // namespace Qel
