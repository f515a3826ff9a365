/*
 * Drives the phone menu through scripted taps and keys, from opening vaults to paging and
 * switching to an app. Open prepares the answers for vaults and badges and shows the menu;
 * GrantCard prepares a successful opening and has to come before the tap that asks for it. The
 * tests then compare the account, the vault data and the objects on screen.
 */
#include "engine/ui/controls/Button.h"
#include "home/phone/PhoneMenu.h"
#include "home/vault/VaultIcon.h"
#include "tests/home/HomeScreenTest.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/widgets/Paging.h"

namespace Qel {
namespace {

using namespace testing;

// The answers to the phone's calls are the test's.
class PhoneMenuTest : public HomeScreenTest {
 protected:
  // With a vault in the first slot, and one that has no slot on the phone.
  void Open(int64_t secondsLeft) {
    Answer("getVault", [&](::Home::Response& answer) {
      for (const int index : {0, 7}) {
        auto& vault = *answer.mutable_getvault()->add_vault();
        vault.set_index(index);
        vault.set_vaultid(2);
        vault.set_dateopen(ServerDateTime::I()->NowUnixTime() + secondsLeft);
      }
    });
    // Presents alone get a count, so the badge of the missions has to stay hidden.
    Answer("getBadge", [](::Home::Response& answer) { answer.mutable_getbadge()->set_presentcount(3); });
    // Kept in a field, so that a test can close the phone and then wait for the menu to finish.
    showing = UIManagerExtension::ShowUntilClosed(Modal, HomeUI::HOME_MENU, nullptr);
    Play(R"(await "BackToGameButton"; wait 0.5)");
  }
  void GrantCard() {
    Answer("openVault", [](::Home::Response& answer) {
      auto& opened = *answer.mutable_openvault();
      auto& card = *opened.add_bulletoverwrite();
      card.set_bulletid(1);
      card.set_count(4);
      auto& effect = *opened.add_bulleteffect();
      effect.set_bulletid(1);
      effect.set_count(4);
      effect.set_goldendollar(300);
      effect.set_limitdollar(50);
    });
  }
  bool IsPhoneInSight() const {
    const Ref<SceneObject> body = manager->object->FindDeepChild("Body");
    // The phone counts as gone when its body is inactive, and also when it is active but has slid
    // to y 0 or below.
    return body->IsActive() && body->Get<RectTransform>()->ScreenBounds().y > 0;
  }

  Task<> showing;
};

TEST_F(PhoneMenuTest, AVaultWhoseTimeHasComeOpensAtOnceAndForNothing) {
  account->User().set_dollar(1000);
  // One second past its time, the vault opens without a confirmation window.
  Open(-1);
  GrantCard();
  Play(R"(tap "Vault0"; await "DrawnCard"; key Escape; wait 1)");  // the press was meant for the opening
  Play(R"(tap "Buttons/OK"; await "300"; tap "GetItem/Close"; await "50"; tap "GetItem/Close"; gone "GetItem")");
  // The card's effect pays both kinds of dollars: 1000 + 300 + 50 = 1350.
  EXPECT_EQ(account->User().dollar(), 1350);
  EXPECT_EQ(FindObjectsOfType<VaultIcon>()[0]->VaultId(), 0);
  EXPECT_FALSE(data->Vault->Get(0));
  Play(R"(wait 0.5; key Escape)");
  Await(showing);
  EXPECT_FALSE(DialogHelper::SmartphoneMode());
}

TEST_F(PhoneMenuTest, AVaultOpensEarlyOnlyForCreditsThatThePlayerHas) {
  account->User().mutable_credit()->set_free(0);
  account->User().mutable_credit()->set_charged(0);
  Open(3600);
  // An hour is left, so a window asks first. Cancelling leaves the vault alone, and agreeing
  // without credits brings up the shortage message before a request is sent, as the count of 0
  // shows.
  Play(
      R"(tap "Vault0"; tap "Window/Cancel"; gone "Window/Cancel"; tap "Vault0"; tap "Window/OK"; await "GCが足りません。"; wait 0.5; key Escape; gone "GCが足りません。")");
  EXPECT_EQ(TimesSeen("openVault"), 0);

  account->User().mutable_credit()->set_free(1000);
  GrantCard();
  Play(R"(tap "Vault0"; tap "Window/OK"; await "DrawnCard")");
  // The price isn't pinned down, just that free credits were spent.
  EXPECT_LT(account->User().credit().free(), 1000);
  EXPECT_FALSE(data->Vault->Get(0));
}

TEST_F(PhoneMenuTest, ARefusedOpeningChangesNothing) {
  Open(-1);
  server->Inject({.on = "openVault", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  Play(R"(tap "Vault0"; tap "Window/Cancel"; gone "Window/Cancel")");
  EXPECT_TRUE(data->Vault->Get(0));
  // The refused vault can be tapped again, and this time the opening succeeds.
  GrantCard();
  Play(R"(tap "Vault0"; await "DrawnCard")");
}

TEST_F(PhoneMenuTest, ASwipeOrADotTurnsThePage) {
  Open(3600);
  const auto shownPage = [] { return FindObjectOfType<PageScrollView>()->GetSelectedItem()->object->name; };
  // The coordinates are fractions of the screen: a drag to the left across 0.7 of its width brings
  // the next page.
  Play("drag 0.85,0.65 0.15,0.65; wait 1");
  EXPECT_EQ(shownPage(), "Page1");
  Play("tap \"PageControl/Dot(Clone)\"; wait 1");
  EXPECT_EQ(shownPage(), "Page0");
}

TEST_F(PhoneMenuTest, ThePhoneMakesRoomForAnAppAndComesBack) {
  Open(3600);
  EXPECT_TRUE(IsPhoneInSight());
  EXPECT_TRUE(manager->object->FindDeepChild("PresentButton")->FindDeepChild("Badge")->IsActive());
  // The badge's own flag is checked, since an inactive parent would make IsActive false as well.
  EXPECT_FALSE(manager->object->FindDeepChild("MissionButton")->FindDeepChild("Badge")->IsActiveSelf());
  Answer("getPresent", [](::Home::Response& answer) { answer.mutable_getpresent(); });
  // The extra 0.6 gives the phone time to move away before its position is read, and the same goes
  // for its return.
  Play(R"(tap "PresentButton"; await "ReceiveAll"; wait 0.6)");
  EXPECT_FALSE(IsPhoneInSight());
  Play(R"(key Escape; wait 0.6)");
  EXPECT_TRUE(IsPhoneInSight());
  Play(R"(tap "BackToGameButton")");
  Await(showing);
}

}  // namespace
}  // namespace Qel
