#include <set>

#include "engine/ui/controls/Button.h"
#include "home/community/Community.h"
#include "home/community/RelationshipService.h"
#include "home/community/TweetList.h"
#include "tests/home/HomeScreenTest.h"
#include "ui/framework/dialogs/DialogHelper.h"

namespace Qel {
namespace {

using namespace testing;

// The player, and Mika, who has an account on the same server.
class CommunityTest : public HomeScreenTest {
 protected:
  CommunityTest() {
    const std::string ownCode = std::exchange(userCode, "");
    LogIn("Mika");
    mika = user.profile().userid();
    Post("I am Mika");
    mikasCode = Call<::Home::GetFriendCode>().friendcode();
    userCode = ownCode;
    LogIn();
  }

  void Post(const std::string& message) {
    ::Home::PostTweet::Req request;
    request.set_message(message);
    Call<::Home::PostTweet>(request);
  }
  void Open(HomeUI screen) {
    showing = UIManagerExtension::ShowUntilClosed(Modal, screen, nullptr);
    Play(R"(await "Heading"; wait 0.5)");
  }
  const TweetListView& Timeline() const {
    return *manager->object->FindDeepChild("Timeline")->GetInChildren<TweetListView>(Inactive::Include);
  }
  std::vector<std::string> Messages() const {
    std::vector<std::string> messages;
    for (const auto& row : Timeline().Data().Items()) messages.push_back(row.value->message());
    return messages;
  }

  int64_t mika = 0;
  std::string mikasCode;
  Task<> showing;
};

TEST_F(CommunityTest, EveryPostComesOnceAndScrollingEnds) {
  for (int number = 1; number <= 45; ++number) Post(fmt::format("post {}", number));
  Open(HomeUI::COMMUNITY);
  EXPECT_EQ(Timeline().ItemCount(), 20);
  for (int turn = 0; turn < 12; ++turn) Play("fling 0.5,0.3 0.5,0.8 0.1; wait 0.3");
  const std::vector<std::string> messages = Messages();
  EXPECT_EQ(messages.size(), 46);
  EXPECT_EQ(std::set(messages.begin(), messages.end()).size(), 46);
  EXPECT_EQ(messages.back(), "I am Mika");
  const ptrdiff_t asked = TimesSeen("getTimeline");
  Play("fling 0.5,0.3 0.5,0.8 0.1; wait 0.5");
  EXPECT_EQ(TimesSeen("getTimeline"), asked);
}

TEST_F(CommunityTest, WithoutThePhoneItLeadsBackToTheGame) {
  showing = UIManagerExtension::ShowUntilClosed<CommunityPresenter>(
      Modal, HomeUI::COMMUNITY, nullptr, [](CommunityPresenter& community) { community.SetupAsStandaloneMode(); });
  Play(R"(await "Heading"; wait 0.5)");
  EXPECT_TRUE(DialogHelper::SmartphoneMode());
  Play(R"(tap "BackToGame")");
  Await(showing);
  EXPECT_FALSE(DialogHelper::SmartphoneMode());
}

TEST_F(CommunityTest, APostIsCleanedAndCarriesItsHashtags) {
  Open(HomeUI::COMMUNITY);
  Play(
      R"(tap "WriteTweet"; await "Send"; wait 0.3; tap "Message"; type "<b>hi</b>"; tap "#雑談"; tap "Send"; await "<b>hi</b>"; gone "Send"; wait 0.3)");
  ASSERT_THAT(Messages(), ElementsAre("<b>hi</b>", "I am Mika"));
  EXPECT_THAT(Timeline().Data()[0].value->hashtag(), ElementsAre(1));

  Play(R"(tap "WriteTweet"; wait 0.3; tap "Message"; type "  ")");
  EXPECT_FALSE(manager->object->FindDeepChild("Send")->Get<Button>()->IsInteractable());
  Play(R"(key Escape; key Escape; gone "Send")");

  Play(R"(tap "Filter"; tap "自分の投稿"; gone "I am Mika")");
  EXPECT_THAT(Messages(), ElementsAre("<b>hi</b>"));
  server->Inject({.on = "getTimeline", .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  Play(R"(tap "Filter"; tap "すべての投稿"; tap "Window/Cancel"; gone "Window/Cancel"; await "自分の投稿")");
  EXPECT_THAT(Messages(), ElementsAre("<b>hi</b>"));
}

TEST_F(CommunityTest, AMessageThatCannotBeSentIsThereAtTheNextTry) {
  Open(HomeUI::COMMUNITY);
  for (const std::string call : {"postTweet", "replyTweet"})
    server->Inject({.on = call, .action = Fault::Result{::enm::ERROR_DB_INCONSISTENCY}});
  Play(
      R"(tap "WriteTweet"; wait 0.3; tap "Message"; type "hi"; tap "#雑談"; tap "Send"; tap "Window/Cancel"; gone "Window/Cancel")");
  Play(
      R"(tap "WriteReply"; wait 0.3; tap "Message"; type "hello"; tap "Send"; tap "Window/Cancel"; gone "Window/Cancel")");
  Play(R"(tap "WriteTweet"; wait 0.3; tap "Send"; gone "Send"; await "hi"; wait 0.3)");
  ASSERT_THAT(Messages(), ElementsAre("hi", "I am Mika"));
  EXPECT_THAT(Timeline().Data()[0].value->hashtag(), ElementsAre(1));
  Play(R"(tap "WriteTweet"; wait 0.3)");
  EXPECT_FALSE(manager->object->FindDeepChild("Send")->Get<Button>()->IsInteractable()) << "it has been sent";
}

TEST_F(CommunityTest, AReplyShowsOnThePageAndInTheTimeline) {
  Open(HomeUI::COMMUNITY);
  Play(
      R"(tap "Tweet(Clone)/Icon"; await "UserDetail"; wait 0.3; tap "WriteReply"; wait 0.3; tap "Message"; type "hello"; tap "Send"; gone "Send"; await "hello"; wait 0.3)");
  ASSERT_EQ(Timeline().Data()[0].value->reply_size(), 1);
  Play(R"(tap "TimelineTab"; await "hello"; tap "Reply(Clone)/Icon"; await "まだ投稿がありません。"; key Escape)");
  Await(showing);
}

TEST_F(CommunityTest, AChangeOnACardShowsInTheListBehindIt) {
  Open(HomeUI::FOLLOW_CONTROL);
  Play(R"(tap "SearchTab"; tap "PlayerName"; type "Mi"; tap "Search"; tap "GangButton"; await "Bullets"; wait 0.3)");
  Play(
      R"(tap "Buttons/Unfollowing"; await "Buttons/Following"; tap "Buttons/Unfavorite"; await "Buttons/Favorite"; tap "Window/Close"; gone "Bullets")");
  Play(R"(await "Player(Clone)/Following"; await "Player(Clone)/Favorite")");
  const Relationship player = RelationshipService::I()->Find(mika);
  EXPECT_TRUE(player->relationship().follow());
  EXPECT_EQ(player->followernum(), 1);
  Play(R"(tap "FollowTab"; await "1/100"; await "Mika")");
}

TEST_F(CommunityTest, FriendsFollowEachOtherByCode) {
  Open(HomeUI::FOLLOW_CONTROL);
  Play(fmt::format(
      R"(tap "Code"; type "nobody"; tap "Register"; await "このフレンドコードのプレイヤーは見つかりませんでした。"; tap "Window/OK"; gone "Window/OK";
                      tap "Code"; key Backspace; key Backspace; key Backspace; key Backspace; key Backspace; key Backspace; type "{}"; tap "Register"; await "Mikaさんと相互フォローになりますか？"; tap "Window/OK";
                      await "Mikaさんと相互フォローになりました。"; tap "Window/OK"; gone "Window/OK")",
      mikasCode));
  EXPECT_EQ(RelationshipService::I()->Find(mika)->follownum(), 1);
  EXPECT_EQ(RelationshipService::I()->Find(mika)->followernum(), 1);
  Play(R"(tap "FollowerTab"; await "Mika"; await "相互フォロー")");
}

}  // namespace
}  // namespace Qel
