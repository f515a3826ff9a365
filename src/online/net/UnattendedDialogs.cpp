#include "online/net/UnattendedDialogs.h"

#include "engine/base/Log.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

// Keeps a persistent failure from becoming a busy loop of retries or reboots.
constexpr double PauseSeconds = 1;
// Each retry of a request waits a second longer, up to this: a home server may be away for days.
constexpr double LongestPauseSeconds = 60;

}  // namespace

Task<bool> UnattendedDialogs::RunNetworkDialog(NetworkDialogContent content) {
  const bool retries = content.buttonMode == NetworkButtonMode::RETRY;
  if (retries) Log::Info("home server: trying again");
  co_await Delay(std::min(content.failures * PauseSeconds, LongestPauseSeconds));
  co_return retries;
}

Task<> UnattendedDialogs::RunUpdateDialog() { co_await Delay(PauseSeconds); }

}  // namespace Qel
