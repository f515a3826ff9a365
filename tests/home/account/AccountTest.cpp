#include "engine/app/Option.h"
#include "engine/input/Clipboard.h"
#include "engine/ui/controls/Button.h"
#include "home/account/Introduction.h"
#include "home/account/LinkAccount.h"
#include "home/account/TransferLocation.h"
#include "online/platform/PlatformServiceManager.h"
#include "tests/home/HomeScreenTest.h"

namespace Qel {
namespace {

using namespace testing;
using UIManagerExtension::Show;

class AccountTest : public HomeScreenTest {
 protected:
  ~AccountTest() override { Option::Parse({}); }

  void StandAt(const std::string& position) { Option::Parse(std::vector{"--position=" + position}); }
  void OpenProfile() {
    showing = UIManagerExtension::ShowUntilClosed(Modal, HomeUI::PROFILE_DIALOG, nullptr);
    Play(R"(await "Icon7"; wait 0.5)");
  }

  Task<> showing;
};

TEST_F(AccountTest, ANameIsFreeOnceAndAnIconAlways) {
  OpenProfile();
  Play(R"(tap "OK")");
  Await(showing);
  EXPECT_EQ(TimesSeen("changeProfile"), 0) << "nothing was changed";

  OpenProfile();
  Play(R"(tap "Icon7"; tap "Card/Name"; key End; key Backspace; type "x"; tap "OK"; tap "変更する")");
  Await(showing);
  EXPECT_EQ(account->User().profile().name(), "Testex");
  EXPECT_EQ(account->User().profile().icon(), 7);

  OpenProfile();
  Play(R"(tap "Icon8"; tap "OK")");
  Await(showing);
  EXPECT_EQ(account->User().profile().icon(), 8);

  OpenProfile();
  Play(
      R"(tap "Card/Name"; type "2"; tap "OK"; tap "変更する"; tap "GCを使って変更"; await "有償GCが足りません。"; tap "閉じる")");
  Play(R"(wait 0.5; key Escape)");
  Await(showing);
  EXPECT_EQ(account->User().profile().name(), "Testex");

  account->User().mutable_credit()->set_charged(150);
  Answer("changeProfile", [](::Home::Response& answer) { answer.mutable_changeprofile(); });
  OpenProfile();
  Play(R"(tap "Card/Name"; type "2"; tap "OK"; tap "変更する"; tap "GCを使って変更")");
  Await(showing);
  EXPECT_EQ(account->User().credit().charged(), 50);
}

TEST_F(AccountTest, ANameThatWasChangedInTheFutureIsFree) {
  const auto rename = [this](const std::string& letter) {
    OpenProfile();
    Play(R"(tap "Card/Name"; type ")" + letter + R"("; tap "OK"; tap "変更する")");
    Await(showing);
  };
  server->Advance(std::chrono::days(365));
  rename("1");
  server.reset();
  StartServer();  // with the right time
  rename("2");
  EXPECT_EQ(account->User().profile().name(), "Tester12");
}

TEST_F(AccountTest, APersonLinksAnAccountAndDecidesBetweenTwo) {
  SceneObject::Create("PlatformServiceManager")->Add<PlatformServiceManager>()->Setup();
  SitDown("Ren");
  const auto link = [this](const std::string& script) {
    const auto answer = Show<LinkAccountPresenter>(Modal, HomeUI::LINK_SAVE_DATA_DIALOG, nullptr);
    Play(script);
    return Await(answer).result;
  };
  // A double tap on "Link" must not answer what it asks.
  EXPECT_EQ(link(R"(tap "Link"; wait 0.4; tap ~0,0; tap "Cancel"; gone "Cancel"; tap "Later")").status,
            AccountLink::LinkStatus::None);
  const std::string linked = R"(await "データ連携が完了しました。"; tap "Window/OK")";
  EXPECT_EQ(link(R"(tap "Link"; tap "OK"; )" + linked).status, AccountLink::LinkStatus::Succeeded);
  EXPECT_EQ(TimesSeen("linkThirdParty"), 1);

  const int64_t first = account->UserId();
  userCode.clear();
  LogIn("Second");
  account->LogIn(user);
  EXPECT_EQ(link(R"(tap "Link"; await "Second"; tap "Cancel"; gone "UseOld"; tap "Later")").status,
            AccountLink::LinkStatus::None);
  EXPECT_TRUE(link(R"(tap "Link"; await "Tester"; tap "UseOld"; )" + linked).isMigrated);
  EXPECT_NE(account->UserCode(), userCode);
  userCode = account->UserCode();
  LogIn();
  EXPECT_EQ(user.profile().userid(), first);
}

TEST_F(AccountTest, AnIntroductionWithoutAMovieEndsAtOnce) {
  EXPECT_TRUE(Await(Show<IntroductionPresenter>(Modal, HomeUI::INTRODUCTION, nullptr)).succeeded);
}

TEST_F(AccountTest, ATransferCodeNeedsAPlace) {
  const auto moved =
      Show<TransferLocationPresenter>(Modal, HomeUI::TRANSFER_LOCATION, nullptr, TransferMode::IssueCode);
  const std::pair<std::string, std::string> refusals[] = {{"", "端末の設定から許可してください。"},
                                                          {"0,0", "現在地を特定できませんでした。"}};
  Play(R"(tap "Next")");
  for (const auto& [position, complaint] : refusals) {
    StandAt(position);
    Play(R"(tap "Issue"; )" + std::string(position.empty() ? R"(tap "Window/OK"; )" : ""));
    AwaitText(complaint);
    Play(R"(tap "Window/OK"; gone "Window/OK"; await "Issue")");
  }
  EXPECT_EQ(TimesSeen("issueTransferCode"), 0);

  StandAt("35.5,139.5");
  Play(R"(tap "Issue"; tap "CopyName")");
  EXPECT_EQ(Clipboard::Get(), "Tester");
  Play(R"(tap "CopyCode"; tap "Close")");
  EXPECT_EQ(Clipboard::Get().size(), 12);
  EXPECT_FALSE(Await(moved).result);
}

}  // namespace
}  // namespace Qel
