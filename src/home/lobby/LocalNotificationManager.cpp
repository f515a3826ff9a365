/*
 * Turns vault and free draw times into device notifications while the game is paused. Setup hooks
 * into the pause signal once; each pause plans afresh from the user's current data, and each
 * return cancels what was planned. Times are compared on the server's clock, and only the
 * remaining seconds go to the device, so a wrongly set device clock does not shift them.
 */
#include "engine/app/Application.h"
#include "engine/platform/Platform.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/net/ServerDateTime.h"
#include "online/user/IHomeSystem.h"
#include "online/user/UserData.h"
#include "proto/home.pb.h"
#include "proto/tables/LocalNotification.pb.h"
#include "shell/settings/AccountManager.h"

namespace Qel {
namespace {

constexpr const char* ChannelId = "QEL_BASE_CHANNEL_ANDROID";

// Plans the device's notifications whenever the game goes to the background: for the next vault that can be opened, and
// for each free draw. They are cancelled when it comes back. One of the home's managers.
class LocalNotificationManager final : public Component, public IHomeSystem {
 public:
  Task<> Setup() override {
    // A repeated Setup does nothing; otherwise a second listener would plan every notification
    // twice.
    if (std::exchange(ready, true)) return {};
    Platform::I()->device->RegisterChannel({.id = ChannelId, .name = "J.Y.R.N からの通知"});
    Application::I()->pausedChanged.Add(this, [this](bool paused) {
      if (paused) {
        PlanNotifications();
      } else {
        Platform::I()->device->CancelNotifications();
      }
    });
    return {};
  }
  bool IsReady() const override { return ready; }

 private:
  void PlanNotifications() const;
  static void Plan(IdNotification id, int64_t seconds);

  bool ready = false;
};

const Registered<LocalNotificationManager> registered;

void LocalNotificationManager::PlanNotifications() const {
  const Ref<UserData> data = UserData::I();
  const auto draws = data->GetLocalNotification();
  // Without this data nothing is planned at all, not even for the vaults.
  if (!draws) return;
  const Config::Notification& allowed = AccountManager::I()->config.notification;
  const int64_t now = ServerDateTime::I()->NowUnixTime();

  if (allowed.isAllowVaultUnlockComplete && data->Vault->IsLoaded()) {
    // The largest value stands for "no vault is waiting". With now = 1000 and opening times 900,
    // 1600 and 1300, the first is past, 1300 wins, and the delay is 300 seconds.
    int64_t next = std::numeric_limits<int64_t>::max();
    for (const auto& vault : data->Vault->List()) {
      if (vault->dateopen() > now) next = std::min<int64_t>(next, vault->dateopen());
    }
    if (next != std::numeric_limits<int64_t>::max()) Plan(IdNotification::LocalVault, next - now);
  }
  if (!allowed.isAllowFreeRevolverGacha) return;
  constexpr int64_t SecondsAnHour = 3600;
  for (const auto& draw : draws->regularfreebulletgacha()) {
    // The cycle counts hours. A last draw at 10,000 with a cycle of 24 is free again at 10,000 +
    // 86,400 = 96,400. The 64-bit constant widens the product. A draw that is free already is left
    // out.
    const int64_t next = draw.lastdate() + draw.cycle() * SecondsAnHour;
    if (next > now) Plan(IdNotification::LocalBulletGacha, next - now);
  }
}

void LocalNotificationManager::Plan(IdNotification id, int64_t seconds) {
  const auto* row = LocalNotificationCatalog::I()->FindById(static_cast<int>(id));
  // The texts come from the master data, so an id without a row gives no notification.
  if (!row) return;
  Platform::I()->device->PlanNotification({.channelId = ChannelId,
                                           .title = LocalNotificationExt::Title(*row),
                                           .text = LocalNotificationExt::Body(*row),
                                           .delay = std::chrono::seconds(seconds)});
}

}  // namespace
}  // namespace Qel
