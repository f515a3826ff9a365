/*
 * Checks the lobby's header: the player's record, the countdown to the next vault, the
 * notifications and the locking of its buttons. The constructor loads the vaults, registers the
 * header, gives it its handler and runs it. After that the tests change records or deliver pushes
 * and look at the parts by name, so they depend on the names in the header's layout.
 */
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/FillableGraphic.h"
#include "engine/ui/graphics/Text.h"
#include "home/lobby/Header.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/net/ServerDateTime.h"
#include "proto/tables/AccountExp.pb.h"
#include "tests/home/HomeScreenTest.h"
#include "tests/online/masterdata/Rows.h"

namespace Qel {
namespace {

using namespace testing;
using Remote = ::Notification::Remote;

class HeaderTest : public HomeScreenTest {
 protected:
  HeaderTest() {
    Await(data->Vault->Load(/*forceReload=*/true));
    const auto registering = UIManagerExtension::Register<HeaderPresenter>(Home, HomeUI::HEADER, nullptr);
    Await(registering);
    HeaderHandler handler;
    // Counts instead of opening the settings, and returns a finished task so that the header isn't
    // kept waiting.
    handler.OpenConfig = [this] {
      ++configsOpened;
      return Task<>();
    };
    registering.Result()->SetHandler(std::move(handler));
    Await(registering.Result()->Run());
    header = registering.Result()->View();
  }

  Ref<SceneObject> Part(std::string_view name) const { return header->object->FindDeepChild(name); }
  std::string TextOfPart(std::string_view name) const { return Part(name)->Get<Text>()->GetText(); }

  void PutVault(int index, int64_t secondsLeft) {
    ::common::Vault vault;
    vault.set_index(index);
    vault.set_vaultid(2);
    // The opening time is absolute, so the rest shrinks while the test runs.
    vault.set_dateopen(ServerDateTime::I()->NowUnixTime() + secondsLeft);
    data->Vault->Overwrite(vault);
  }
  static void Notify(Remote::Type type, const std::string& body) {
    Receive([&](::Push& push) {
      push.mutable_notification()->mutable_remote()->set_type(type);
      push.mutable_notification()->mutable_remote()->set_body(body);
    });
  }

  Ref<HeaderView> header;
  int configsOpened = 0;
};

TEST_F(HeaderTest, FollowsThePlayersRecord) {
  ::common::User& player = account->User();
  player.set_dollar(1234567);
  player.set_exp(0);
  player.mutable_battlerank()->set_rankid(99999);  // newer than the client's table
  player.mutable_vip()->set_startdate(ServerDateTime::I()->NowUnixTime() - 10);
  player.mutable_vip()->set_enddate(ServerDateTime::I()->NowUnixTime() + 1);
  // The edits above change the record directly; publishing is what makes the header read it.
  account->PublishUser();
  EXPECT_EQ(TextOfPart("LevelNumber"), "Lv.01");
  EXPECT_EQ(Part("Dollars")->GetInChildren<Text>()->GetText(), "1,234,567");
  EXPECT_FALSE(Part("BattleRank")->IsActive());
  EXPECT_TRUE(Part("Vip")->IsActive());
  // The membership ends one second after the start. Nothing is published in the meantime, so the
  // header has to notice the end by itself.
  Play("wait 3");
  EXPECT_FALSE(Part("Vip")->IsActive());

  // With an empty table no level can be found. The level's text goes blank, but the dollars must
  // still follow the record.
  GiveRows(*AccountExpCatalog::I(), {});
  player.set_dollar(5);
  account->PublishUser();
  EXPECT_EQ(TextOfPart("LevelNumber"), "");
  EXPECT_EQ(Part("Dollars")->GetInChildren<Text>()->GetText(), "5");
}

TEST_F(HeaderTest, TheBalloonCountsDownToTheNextVault) {
  EXPECT_FALSE(Part("Vault")->IsActive());
  PutVault(0, 7200);
  // The later slot opens first, so the balloon must go by the time left and not by the slot.
  PutVault(1, 2);
  EXPECT_TRUE(Part("Vault")->IsActive() && Part("Left")->IsActive());
  EXPECT_FALSE(Part("Glow")->IsActive() || Part("Phone")->FindChild("Badge")->IsActive());
  Play("wait 3");
  EXPECT_TRUE(Part("Glow")->IsActive() && Part("Phone")->FindChild("Badge")->IsActive());
  EXPECT_FALSE(Part("Left")->IsActive());
  data->Vault->Remove(1);
  // The waiting has used up some seconds of the 7200, so the rest is 1 hour and 59 minutes and
  // begins with "1h".
  EXPECT_EQ(TextOfPart("Left").substr(0, 2), "1h");
  data->Vault->Remove(0);
  EXPECT_FALSE(Part("Vault")->IsActive());
}

TEST_F(HeaderTest, NotificationsAreShownInTurn) {
  // Shortened so that the test needn't sit through the usual time of two notifications.
  header->showNotificationTime = 0.5f;
  Notify(Remote::NONE, "<b>first</b>");
  // Sent while the first is still due, so it has to queue. The community icon belongs to this type
  // and must be off during the first one.
  Notify(Remote::TWEET_NEW, "second");
  Play(R"(await "<b>first</b>")");
  EXPECT_FALSE(header->iconCommunity->IsActive());
  Play(R"(gone "<b>first</b>"; await "second")");
  EXPECT_TRUE(header->iconCommunity->IsActive());
  Play(R"(gone "second")");
}

TEST_F(HeaderTest, ThePhoneOpensAndGivesItsButtonBack) {
  // The second round fails if closing the phone leaves its button locked.
  for (int round = 0; round < 2; ++round)
    Play(R"(tap "Phone"; await "BackToGameButton"; wait 1; key Escape; gone "BackToGameButton"; wait 1)");
  Play(R"(tap "Settings")");
  EXPECT_EQ(configsOpened, 1);
}

TEST_F(HeaderTest, PhoneAndSettingsAreLockedForAPlayerWhoIsReady) {
  const int64_t self = account->UserId();
  Await(team->Setup());
  Answer("joinTeam", [self](::Home::Response& answer) {
    answer.mutable_jointeam()->mutable_team()->set_teamid(42);
    answer.mutable_jointeam()->mutable_team()->add_member()->set_userid(self);
  });
  Await(team->JoinTeamByInputId(42));
  // Both directions are needed: the state pushed second must unlock what the first has locked.
  for (const bool isReady : {true, false}) {
    Receive([self, isReady](::Push& push) {
      push.mutable_teammemberstatechanged()->set_sourceuserid(self);
      push.mutable_teammemberstatechanged()->mutable_data()->set_preparation(isReady);
    });
    EXPECT_EQ(header->buttonSmartphone->IsInteractable(), !isReady);
    EXPECT_EQ(header->buttonConfig->IsInteractable(), !isReady);
  }
}

}  // namespace
}  // namespace Qel
