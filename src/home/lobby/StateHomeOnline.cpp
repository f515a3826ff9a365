#include "home/lobby/StateHomeOnline.h"

#include "app/GameManager.h"
#include "app/user/UserData.h"
#include "app/user/UserManager.h"
#include "assets/Assets.h"
#include "engine/base/Log.h"
#include "engine/task/Awaiters.h"
#include "masterdata/MasterDataHelper.h"

namespace Qel {

void StateHomeOnline::OnStart() { Begin(Run()); }

Task<> StateHomeOnline::Run() {
  if (!co_await MasterDataHelper::I()->LoadOnStartHome()) co_return;
  co_await Assets::PredownloadAssets(
      [](int64_t done, int64_t total) { Log::Info("content: {} of {} bytes", done, total); });
  co_await GameManager::I()->LoadSettingsFromAssetBundle();
  co_await UserData::I()->Gang->Load(false);
  Log::Info("at the lobby's door");
  co_await SendKeepAlive();
}

Task<> StateHomeOnline::SendKeepAlive() {
  for (;;) {
    co_await Delay(UserManager::HealthCheckSeconds);
    UserManager::I()->SendHealthCheck();
  }
}

}  // namespace Qel
