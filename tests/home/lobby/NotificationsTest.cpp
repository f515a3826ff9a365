/*
 * Checks which local notifications are planned while the game is paused. A recording bridge stands
 * in for the platform's device, and the fixture logs in and sets up the notification manager from
 * its prefab. The test then feeds in texts, rows, vaults and draws, sets the server time and
 * toggles the pause: pausing fills the recorder, resuming empties it.
 */
#include "engine/app/Application.h"
#include "engine/platform/Platform.h"
#include "engine/platform/desktop/DesktopBridge.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/user/IHomeSystem.h"
#include "online/user/UserData.h"
#include "proto/tables/LocalNotification.pb.h"
#include "shell/settings/AccountManager.h"
#include "tests/online/masterdata/Rows.h"
#include "tests/online/net/HomeTest.h"

namespace Qel {
namespace {

using namespace testing;

struct Notices : DesktopBridge {
  void PlanNotification(const PlannedNotification& notification) override {
    planned.emplace_back(notification.text, notification.delay.count());
  }
  void CancelNotifications() override { planned.clear(); }

  std::vector<std::pair<std::string, int64_t>> planned;
};

class NotificationsTest : public HomeTest {
 protected:
  NotificationsTest() {
    auto own = MakeOwn<Notices>();
    // The reference is taken before the move, since own is empty once the platform holds the
    // bridge.
    device = own.Get();
    Platform::I()->device = std::move(own);
    LogIn();
    const std::string prefab = "System/HomeManagers/LocalNotificationManager.prefab";
    Await(Instantiate(BuiltinAssets::I()->LoadNow<Template>(prefab))->Get<IHomeSystem>()->Setup());
  }

  // The game goes to the background, and comes back.
  auto PlannedInTheBackground() {
    Application::I()->pausedChanged(true);
    // A copy, because resuming cancels the plans and clears this list.
    const auto planned = device->planned;
    Application::I()->pausedChanged(false);
    EXPECT_THAT(device->planned, IsEmpty());
    return planned;
  }

  Ref<Notices> device;
  // These initialisers run before the constructor's body, so both components exist when it logs in
  // and sets up the manager.
  const Ref<UserData> data = SceneObject::Create("UserData")->Add<UserData>();
  const Ref<AccountManager> settings = SceneObject::Create("AccountManager")->Add<AccountManager>();
};

TEST_F(NotificationsTest, TheNextVaultAndTheFreeDrawsAreAnnouncedWhileTheGameIsAway) {
  EXPECT_THAT(PlannedInTheBackground(), IsEmpty());  // nothing is loaded
  constexpr int64_t Now = 1'000'000;
  GiveTexts(TextType::TextNotification, {{"VAULT", "a vault"}, {"DRAW", "a draw"}});
  GiveRows(*LocalNotificationCatalog::I(),
           {fmt::format("id: 2 body: {}", KeyHash("VAULT")), fmt::format("id: 3 body: {}", KeyHash("DRAW"))});
  ::Home::Response vaults;
  vaults.mutable_header();
  // A vault that is already open, or opens this very second, is left out, and of the other two the
  // nearer wins: 60, not 90.
  for (const int64_t open : {Now - 5, Now, Now + 90, Now + 60})
    vaults.mutable_getvault()->add_vault()->set_dateopen(open);
  server->Inject({.on = "getVault", .action = Fault::Body{vaults.SerializeAsString()}});
  ::Home::Response draws;
  draws.mutable_header();
  // The cycle counts hours: 2 make 7200 seconds, so the first draw is free exactly at Now and is
  // left out, while the second has 7200 - 7100 = 100 seconds to go.
  for (const int64_t last : {Now - 7200, Now - 7100}) {
    auto& draw = *draws.mutable_getlocalnotification()->add_regularfreebulletgacha();
    draw.set_cycle(2);
    draw.set_lastdate(last);
  }
  server->Inject({.on = "getLocalNotification", .action = Fault::Body{draws.SerializeAsString()}});
  ASSERT_TRUE(Await(data->Vault->Load(true)) && Await(data->LoadLocalNotification(true)));
  ServerDateTime::I()->ServerTimeChanged(Now);

  Config::Notification& allowed = settings->config.notification;
  allowed.isAllowVaultUnlockComplete = allowed.isAllowFreeRevolverGacha = true;
  EXPECT_THAT(PlannedInTheBackground(), ElementsAre(Pair("a vault", 60), Pair("a draw", 100)));
  allowed.isAllowVaultUnlockComplete = false;
  EXPECT_THAT(PlannedInTheBackground(), ElementsAre(Pair("a draw", 100)));
}

}  // namespace
}  // namespace Qel
