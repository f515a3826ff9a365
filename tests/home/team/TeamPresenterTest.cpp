/*
 * Checks how the team presenter keeps the street, the balloons, the buttons and the countdown in
 * step with the team. The fixture builds the few managers that the presenter needs, registers it
 * and runs it with a handler that notes started searches. Afterwards the tests send pushes as if
 * from other members and let frames run before they look, since the changes show up over the
 * following frames.
 */
#include "audio/SoundManager.h"
#include "engine/render/Camera.h"
#include "home/stage/HomeGangManager.h"
#include "home/stage/HomePlayer.h"
#include "home/team/TeamBattleCountdown.h"
#include "home/team/TeamChatBalloon.h"
#include "home/team/TeamPresenter.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/team/VoiceChatManager.h"
#include "proto/tables/ParamAll.pb.h"
#include "tests/home/HomeScreenTest.h"
#include "tests/online/masterdata/Rows.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {
namespace {

using namespace testing;

constexpr int64_t Mate = 2'000'001, Friend = 2'000'002;

// The street without its models. The test plays the other members, of whom the server knows nothing.
class TeamPresenterTest : public HomeScreenTest {
 protected:
  // The order matters: the scene's managers, the team and the player's own figure are there before
  // the presenter is registered, and the handler is set before Run, so that no start of a search
  // can be missed.
  TeamPresenterTest() {
    GameManager::I()->mainCamera = SceneObject::Create("Camera")->Add<Camera>();
    SceneObject::Create("SoundManager")->Add<SoundManager>();
    SceneObject::Create("VoiceChatManager")->Add<VoiceChatManager>();
    Await(team->Setup());
    Await(gangs->Setup());
    gangs->Create(account->UserId());
    const auto registering = UIManagerExtension::Register<TeamPresenter>(Home, HomeUI::TEAM_MATCHING, nullptr);
    Await(registering);
    TeamHandler handler;
    handler.OnTeamMatchingStarted = [this](const std::string& ticket, auto) { started += ticket; };
    registering.Result()->SetHandler(std::move(handler));
    Await(registering.Result()->Run());
  }

  // Also used for somebody who is already in the team. Touching the costume makes the gang and its
  // costume present in the message, though empty.
  void Enter(int64_t userId) const {
    Receive([&](::Push& push) {
      push.mutable_teammemberjoined()->set_teamid(team->TeamId());
      auto& member = *push.mutable_teammemberjoined()->mutable_joinmember();
      member.set_userid(userId);
      member.mutable_gang()->mutable_costume();
    });
  }
  // ASSERT_TRUE only leaves this helper when it fails; the calling test goes on with the failure
  // recorded.
  void FormTeam() {
    ASSERT_TRUE(Await(team->CreateTeam()));
    Enter(Mate);
  }
  // isLast fills the flag by which the server says that the whole team is prepared. It is separate
  // from the member's own state, so a test can let the two disagree.
  static void SetReady(int64_t member, bool isReady, bool isLast = false) {
    Receive([=](::Push& push) {
      push.mutable_teammemberstatechanged()->set_teamprepared(isLast);
      push.mutable_teammemberstatechanged()->set_sourceuserid(member);
      push.mutable_teammemberstatechanged()->mutable_data()->set_preparation(isReady);
    });
  }
  // The mate becomes ready first, then the player as host with the settings of a rank battle. Only
  // the second message says that the team is prepared, and that is what brings up the countdown.
  void Prepare() const {
    SetReady(Mate, true);
    Receive([this](::Push& push) {
      auto& change = *push.mutable_teammemberstatechanged();
      change.set_sourceuserid(account->UserId());
      change.mutable_data()->mutable_preparationhost()->set_flag(true);
      change.mutable_data()->mutable_preparationhost()->mutable_rankbattlesettings()->set_rankmatchiid(1);
      change.set_teamprepared(true);
    });
  }
  std::vector<int64_t> Street() const {
    std::vector<int64_t> users;
    for (const Ref<HomePlayer>& player : gangs->Players()) users.push_back(player->userId);
    return users;
  }
  static size_t Balloons() { return FindObjectsOfType<TeamChatBalloon>().size(); }

  // Member initialisers run before the constructor's body, which already calls Setup and Create on
  // this object.
  Ref<HomeGangManager> gangs = SceneObject::Create("Gangs")->Add<HomeGangManager>();
  std::string started;
};

TEST_F(TeamPresenterTest, TheStreetShowsWhoIsInTheTeam) {
  const int64_t self = account->UserId();
  FormTeam();
  EXPECT_THAT(Street(), ElementsAre(self, Mate));
  Enter(Friend);
  // The same member is announced twice on purpose; the street must still show one Friend.
  Enter(Friend);
  EXPECT_THAT(Street(), ElementsAre(self, Mate, Friend));
  Receive([this](::Push& push) {
    push.mutable_teammemberleft()->set_teamid(team->TeamId());
    push.mutable_teammemberleft()->set_leavemember(Mate);
    push.mutable_teammemberleft()->set_newhostuserid(Friend);
  });
  RunFrames(2);
  EXPECT_THAT(Street(), ElementsAre(self, Friend));
  // One balloon for each of the two who are left, so the one of Mate has gone with him.
  EXPECT_EQ(Balloons(), 2u);

  // What has changed while the connection was broken was never told.
  HomeWebSocket::I()->OnConnect(true);
  // Reconnecting fetches the team again. The server has not heard of Friend, whom only a push
  // brought in, so the player is left alone and is host once more, although the push above had
  // named Friend as the new host.
  RunUntil([&] { return Street().size() == 1; });
  EXPECT_TRUE(team->IsTeamHost());
  Enter(Mate);
  EXPECT_TRUE(Await(team->LeaveTeam()));
  RunFrames(2);
  EXPECT_THAT(Street(), ElementsAre(self));
  EXPECT_EQ(Balloons(), 0u);
}

TEST_F(TeamPresenterTest, WhatNoPressHasAskedForLeavesTheButtonsFree) {
  // The rows share one team and run in order: the first forms it, the later ones act on it. Each
  // names a request and something other than a button press that sets it off.
  const std::pair<std::string, std::function<void()>> calls[] = {
      {"getBattleChat", [this] { FormTeam(); }},
      {"getTeam", [] { HomeWebSocket::I()->OnConnect(true); }},
      {"updateWebSession", [] { Receive([](::Push& push) { push.mutable_teamcustomroomcanceled(); }); }}};
  for (const auto& [call, cause] : calls) {
    // The delay holds the answer back for 200 ms, so that the check for blocked input falls while
    // the request is still under way.
    server->Inject({.on = call, .delay = std::chrono::milliseconds(200)});
    // Counted before the cause, because an earlier row may have sent the same call already.
    const auto seen = TimesSeen(call);
    cause();
    RunUntil([&] { return TimesSeen(call) > seen; });
    EXPECT_FALSE(UIManager::I()->uiLoading->BlocksInput()) << call;
    // The queue has to run empty before the next row, or a late request of this one would be taken
    // for the next one's.
    RunUntil([] { return HomeRequest::I()->IsEmpty(); });
  }
}

TEST_F(TeamPresenterTest, TheCountdownEndsWithTheSearchOrWhenSomebodyIsNotReady) {
  const auto countdown = [] { return FindObjectOfType<TeamBattleCountdown>(); };
  FormTeam();
  Prepare();
  Play(R"(await "Rank"; await "3")");
  SetReady(Mate, false);
  RunFrames(2);
  EXPECT_FALSE(countdown());

  // The news that all are ready may be faster than the answer to the player's own change.
  SetReady(account->UserId(), false);
  // Here the message says that all are ready while the player's own state, as known here, is still
  // not ready. The countdown has to wait until that last change arrives as well.
  SetReady(Mate, true, /*isLast=*/true);
  RunFrames(2);
  EXPECT_FALSE(countdown());
  SetReady(account->UserId(), true);
  RunUntil([&] { return bool(countdown()); });
  Receive([](::Push& push) { push.mutable_teammatchingstarted()->set_matchingticket("7"); });
  RunFrames(2);
  // The start of the search uses up the readiness: the mate counts as not ready again, without any
  // message that says so.
  EXPECT_FALSE(countdown() || team->IsPlayerReady(Mate));
  // Tickets are appended to the string, so "7" also proves that the search was reported once;
  // twice would give "77".
  EXPECT_EQ(started, "7");

  GiveRows(*ParamAllCatalog::I(), {R"(name: "HOME_TEAM" param05: 1)"});
  Prepare();
  // No push about a started search follows this time, so the wait ends in the dialog for a battle
  // that could not begin in time. The longer patience lets the script sit through the countdown
  // first.
  Play(R"(patience 20; await "時間内にバトルを\n開始できませんでした。"; tap "Window/OK")");
  // Giving up has to undo everything: no countdown, the player not ready, and the buttons free for
  // another try.
  EXPECT_FALSE(countdown() || team->IsPlayerReady(account->UserId()));
  EXPECT_FALSE(UIManager::I()->uiLoading->BlocksInput());
}

}  // namespace
}  // namespace Qel
