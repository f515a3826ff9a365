/*
 * Plays the team menu through scripted taps, while the test stands in for the server with prepared
 * answers and pushes. The fixture opens the menu and keeps the task that ends when the menu
 * closes. Each test awaits that task after its last tap, which proves that the tap has closed the
 * menu, and then reads the outcome from the shared team object.
 */
#include "engine/input/Clipboard.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/team/TeamMenu.h"
#include "online/platform/PlatformServiceManager.h"
#include "tests/home/HomeScreenTest.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/widgets/NumberPad.h"

namespace Qel {
namespace {

using namespace testing;

class TeamMenuTest : public HomeScreenTest {
 protected:
  // The task is stored, not awaited, because the menu has to stay open while the test taps. The
  // script waits for the panels and 0.4 seconds more, so that a test does not tap too early.
  void Open(std::function<void(TeamMenuPresenter&)> prepare = {}) {
    showing = UIManagerExtension::ShowUntilClosed<TeamMenuPresenter>(Modal, HomeUI::TEAM_CONTROL, nullptr,
                                                                     std::move(prepare));
    Play(R"(await "Panels"; wait 0.4)");
  }
  bool IsUsable(std::string_view name) const {
    return manager->object->FindDeepChild(name)->Get<Button>()->IsInteractable();
  }

  Task<> showing;
};

TEST_F(TeamMenuTest, JoinsTheTeamWhoseNumberIsTyped) {
  Open();
  EXPECT_FALSE(IsUsable("Join"));
  EXPECT_FALSE(IsUsable("MembersTab"));
  Play(R"(tap "Key1"; tap "Key2"; tap "Key3"; tap "Key4"; tap "Key5"; tap "Key6")");
  // Six keys were tapped but five digits are kept: a further digit pushes out the first, so 1 2 3
  // 4 5 6 leaves 23456.
  EXPECT_EQ(FindObjectOfType<NumberPad>()->Value(), 23456);
  // No answer has been prepared yet, so this attempt ends in the dialog. The number stays typed,
  // which is why the second attempt only taps Join. Waiting until the dialog is gone keeps it from
  // catching that tap.
  Play(R"(tap "Panels/Join"; await "チームが見つかりませんでした。"; tap "Window/OK"; gone "Window/OK")");

  Answer("joinTeam", [](::Home::Response& answer) { answer.mutable_jointeam()->mutable_team()->set_teamid(23456); });
  Play(R"(tap "Panels/Join")");
  Await(showing);
  EXPECT_EQ(team->TeamId(), 23456);
}

TEST_F(TeamMenuTest, FoundsATeamAndInvitesOthers) {
  SceneObject::Create("PlatformServiceManager")->Add<PlatformServiceManager>();
  NetworkConfig::I()->SetWebViewURI("http://here/");
  Open(&TeamMenuPresenter::SetupAsStandaloneMode);
  EXPECT_TRUE(DialogHelper::SmartphoneMode());
  Play(R"(tap "InviteTab"; wait 0.3)");
  // Without a team there is no number to invite anybody to, so Post stays locked until Create.
  EXPECT_FALSE(IsUsable("Post"));
  Play(R"(tap "Create"; tap "Window/OK"; await "Number"; gone "Window/OK"; tap "Invitation"; type "Come!"; key Enter)");
  Play(R"(tap "Share"; wait 0.2)");
  EXPECT_THAT(Clipboard::Get(), AllOf(StartsWith("Come!"), EndsWith(fmt::format("&TeamId={}", team->TeamId()))));
  Play(R"(tap "BackToGame")");
  Await(showing);
  EXPECT_EQ(team->InvitationMessage(), "Come!");
  // The mode is global state that the standalone menu switched on; closing has to switch it off
  // again for whatever opens next.
  EXPECT_FALSE(DialogHelper::SmartphoneMode());
}

TEST_F(TeamMenuTest, ShowsTheMembersAndLeavesThem) {
  Await(team->Setup());
  Await(team->CreateTeam());
  Open();
  Receive([this](::Push& push) {
    push.mutable_teammemberjoined()->set_teamid(team->TeamId());
    push.mutable_teammemberjoined()->mutable_joinmember()->set_userid(77);
    // The tag in the name has to appear as typed letters, not as bold text; the script below waits
    // for exactly this string.
    push.mutable_teammemberjoined()->mutable_joinmember()->set_playername("<b>Ann");
  });
  Play(R"(await "<b>Ann"; tap "Leave"; tap "Window/OK")");
  Await(showing);
  EXPECT_FALSE(team->IsTeaming());
  // The invitation was not edited, so closing the menu must not send it to be saved.
  EXPECT_EQ(TimesSeen("saveTeamInvitationMessage"), 0);
}

}  // namespace
}  // namespace Qel
