#include "home/net/UnattendedDialogs.h"

#include "engine/base/Log.h"
#include "engine/task/Awaiters.h"
#include "home/net/Results.h"

namespace Qel {
namespace {

// Keeps a failure that lasts from becoming a busy loop of retries or reboots.
constexpr double PauseSeconds = 1;

}  // namespace

Task<bool> UnattendedDialogs::RunNetworkDialog(NetworkDialogContent content) {
  const bool retries = content.buttonMode == NetworkButtonMode::RETRY;
  Log::Warning("home server: {}{}", ProtocolEx::OriginalName(content.result), retries ? "; trying again" : "");
  co_await Delay(PauseSeconds);
  co_return retries;
}

Task<> UnattendedDialogs::RunUpdateDialog() {
  Log::Warning("home server: this version of the program is too old");
  co_await Delay(PauseSeconds);
}

}  // namespace Qel
