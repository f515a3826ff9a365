/*
 * Lets two players, mika and ren, follow, find, write to and invite each other, and checks what
 * each of them then sees. Of and Post build the request texts, and Read turns a timeline into a
 * plain list of messages, newest first. An action of one player is mostly checked through the eyes
 * of the other, or through the pushes that the action caused. Several tests repeat a request to
 * show that it counts once.
 */
#include "tests/tools/homeserver/PlayersTest.h"
#include "tools/homeserver/Matches.h"

namespace Qel::Serving {
namespace {

class CommunityTest : public PlayersTest {
 protected:
  static std::string Of(std::string_view call, int64_t userId) {
    return fmt::format("{} {{ userId: {} }}", call, userId);
  }
  // `more` is put in as further fields, unquoted. The message stands in single quotes, so a text
  // with an apostrophe would break the request.
  std::string Post(const std::string& text, const std::string& more = {}) {
    return fmt::format("postTweet {{ message: '{}' {} }}", text, more);
  }
  // A refused request has no timeline and so reads as an empty list, just like a timeline without
  // posts.
  std::vector<std::string> Read(Device& device, const std::string& filter = {}) {
    std::vector<std::string> texts;
    const auto answer = device.Send(fmt::format("getTimeline {{ limit: 20 {} }}", filter));
    for (const auto& post : answer.gettimeline().tweet()) texts.push_back(post.message());
    return texts;
  }
};

using testing::ElementsAre;
using testing::HasSubstr;

TEST_F(CommunityTest, FollowersSeeEachOther) {
  EXPECT_EQ(mika.ResultOf(Of("addFollow", rensId)), ::enm::SUCCESS);
  // Following again succeeds but adds nothing, as the single follower below shows.
  EXPECT_EQ(mika.ResultOf(Of("addFollow", rensId)), ::enm::SUCCESS);
  // Nobody can follow themselves, and ids without an account get the same answer. The casts give
  // the list one type, which the loop needs to deduce it.
  for (const int64_t nobody : {mikasId, int64_t{0}, int64_t{99}, INT64_MIN})
    EXPECT_EQ(mika.ResultOf(Of("addFollow", nobody)), ::enm::ERROR_PLAYER_NOT_FOUND);
  const auto followers = ren.Send("getFollower { limit: 10 }").getfollower();
  ASSERT_EQ(followers.profile_size(), 1);
  EXPECT_EQ(followers.profile(0).name(), "Mika");
  EXPECT_TRUE(followers.profile(0).relationship().follower());
  // The offset skips the only entry, yet the total still counts it.
  EXPECT_EQ(mika.Send("getFollow { offset: 1 limit: 10 }").getfollow().ShortDebugString(), "totalCount: 1");

  // Only someone already followed can become a favorite, and Ren doesn't follow Mika.
  EXPECT_EQ(ren.ResultOf(Of("addFavorite", mikasId)), ::enm::ERROR_DATA_MISMATCH);
  EXPECT_EQ(mika.ResultOf(Of("addFavorite", rensId)), ::enm::SUCCESS);
  EXPECT_TRUE(mika.Send("getFollow { limit: 10 }").getfollow().profile(0).relationship().favorite());
  EXPECT_EQ(mika.ResultOf(Of("removeFollow", rensId)), ::enm::SUCCESS);
  EXPECT_EQ(ren.Send("getFollower { limit: 10 }").getfollower().totalcount(), 0);
}

TEST_F(CommunityTest, OneCanFollowAHundredPlayers) {
  // Each round makes a new account, all under the same name, since names needn't differ.
  for (int count = 0; count < 100; ++count)
    EXPECT_EQ(mika.ResultOf(Of("addFollow", NewDevice().Join("Yui"))), ::enm::SUCCESS);
  EXPECT_EQ(mika.ResultOf(Of("addFollow", rensId)), ::enm::ERROR_FOLLOW_LIMIT);
  // The total is not cut by the limit of the page, and the refused player isn't in it.
  EXPECT_EQ(mika.Send("getFollow { limit: 1 }").getfollow().totalcount(), 100);
}

TEST_F(CommunityTest, AfterAMatchOnlyItsPlayersCanBeFollowed) {
  // The stranger has an account, so only the missing seat in the match keeps them out.
  const int64_t strangersId = NewDevice().Join("Stranger");
  const Match match = SeatPlayers(service->Storage(), service->Place(), std::array{Seat{mikasId}, Seat{rensId}}, 101);
  // Ids that weren't in the match are dropped from the answer without failing the request: of
  // three, only Ren's is left.
  const auto answer = mika.Send(fmt::format("judgeBattlePlayer {{ gameSessionId: '{}' followUserId: [{}, {}, 0] }}",
                                            match.initInfo.battleid(), rensId, strangersId));
  EXPECT_THAT(answer.judgebattleplayer().followuserid(), ElementsAre(rensId));
}

TEST_F(CommunityTest, AFriendCodeIsForLifeAndJoinsTwoPlayers) {
  const std::string code = ren.Send("getFriendCode {}").getfriendcode().friendcode();
  EXPECT_EQ(code.size(), 8);
  // The code has to come from the store, not be made anew.
  Restart();
  EXPECT_EQ(ren.Send("getFriendCode {}").getfriendcode().friendcode(), code);
  EXPECT_EQ(mika.Send(fmt::format("inputFriendCode {{ friendCode: '{}' }}", code)).inputfriendcode().profile().name(),
            "Ren");
  // The exchange makes each follow the other. Doing it twice still leaves one follower on either
  // side.
  for (int count = 0; count < 2; ++count)
    EXPECT_EQ(mika.ResultOf(fmt::format("followExchange {{ friendCode: '{}' }}", code)), ::enm::SUCCESS);
  EXPECT_EQ(mika.Send("getFollower { limit: 10 }").getfollower().totalcount(), 1);
  EXPECT_EQ(ren.Send("getFollower { limit: 10 }").getfollower().totalcount(), 1);
  // One's own code is known but leads to no other player, while an unknown code has an error of
  // its own.
  EXPECT_EQ(ren.ResultOf(fmt::format("followExchange {{ friendCode: '{}' }}", code)), ::enm::ERROR_PLAYER_NOT_FOUND);
  EXPECT_EQ(mika.ResultOf("followExchange { friendCode: 'nobody' }"), ::enm::ERROR_INVALID_FRIEND_CODE);
}

TEST_F(CommunityTest, PlayersAreFoundByTheBeginningOfTheirName) {
  EXPECT_EQ(mika.Send("searchPlayer { text: 'r' limit: 10 }").searchplayer().profile(0).userid(), rensId);
  // These find nobody: "en" is not at the beginning, Mika is the one who asks, and the last is
  // longer than the name. "%" would match every name in an SQL LIKE pattern, so it has to be taken
  // literally.
  for (const char* text : {"en", "Mika", "%", "Rennnnnnnnnn"}) {
    EXPECT_EQ(mika.Send(fmt::format("searchPlayer {{ text: '{}' limit: 10 }}", text)).searchplayer().totalcount(), 0);
  }
  const auto player = mika.Send(Of("getPlayerProfile", rensId)).getplayerprofile().player();
  EXPECT_EQ(player.profile().name(), "Ren");
  EXPECT_EQ(player.mainbullet_size(), 4);
  EXPECT_EQ(mika.ResultOf(Of("getPlayerProfile", 99)), ::enm::ERROR_PLAYER_NOT_FOUND);
}

TEST_F(CommunityTest, PostsComeInPagesAndByFilter) {
  mika.Send(Of("addFollow", rensId));
  for (const char* text : {"one", "two", "three"}) mika.Send(Post(text));
  // The repeated hashtag must not list the post twice under the filter for 3.
  ren.Send(Post("four", "hashtag: [3, 3, 1]"));
  EXPECT_THAT(Read(ren), ElementsAre("four", "three", "two", "one"));
  const auto page = ren.Send("getTimeline { limit: 2 }").gettimeline();
  // The first page ends with "three", so asking from just below its id goes on with "two".
  EXPECT_THAT(Read(ren, fmt::format("offsetId: {}", page.tweet(1).id() - 1)), ElementsAre("two", "one"));
  const auto all = ren.Send("getTimeline { limit: 9 }").gettimeline().tweet();
  EXPECT_GT(all.rbegin()->id() - 1, 0);  // 0 would ask for the newest page again

  EXPECT_THAT(Read(ren, "filter: MYSELF"), ElementsAre("four"));
  EXPECT_THAT(Read(ren, "filter: HASHTAG hashtag: 3"), ElementsAre("four"));
  // Following alone is not enough for this filter; the post appears once Ren is a favorite.
  EXPECT_THAT(Read(mika, "filter: FAVORITE"), ElementsAre());
  mika.Send(Of("addFavorite", rensId));
  EXPECT_THAT(Read(mika, "filter: FAVORITE"), ElementsAre("four"));
  EXPECT_THAT(Read(ren, fmt::format("filter: ACOOUNT userId: {}", mikasId)), ElementsAre("three", "two", "one"));
}

TEST_F(CommunityTest, PostsAndRepliesAreToldToThoseWhoWantToHear) {
  // The follow has to come first, or the favorite would be refused.
  ren.Send(Of("addFollow", mikasId));
  ren.Send(Of("addFavorite", mikasId));
  const int64_t postId = mika.Send(Post("hello")).posttweet().tweet().id();
  EXPECT_THAT(PushesTo(rensId), ElementsAre(HasSubstr("hello")));

  const std::string reply = fmt::format("replyTweet {{ tweetId: {} message: 'hi' }}", postId);
  EXPECT_EQ(ren.Send(reply).replytweet().tweet().reply(0).account().name(), "Ren");
  // The same reply sent again must neither be stored twice nor cause a second pair of pushes.
  Resend(ren, reply);
  EXPECT_EQ(mika.Send("getTimeline { limit: 1 }").gettimeline().tweet(0).reply_size(), 1);
  EXPECT_THAT(PushesTo(mikasId), ElementsAre(HasSubstr("hi"), HasSubstr("badgeEvent")));
  ren.Send("changeProfile { changeName { name: 'Kai' } }");
  // The reply shows the new name, so the name is looked up on reading and not kept with the reply.
  EXPECT_EQ(mika.Send("getTimeline { limit: 1 }").gettimeline().tweet(0).reply(0).account().name(), "Kai");

  ren.Send("setConfig { appConfig { type: CONFIG_NOTIFICATION_TWEET_NEW boolValue: false } }");
  mika.Send(Post("anybody?"));
  // Mika answers her own post, which is no news to her, and Ren has just switched off word of new
  // posts. So nobody is told anything.
  mika.Send(reply);
  EXPECT_THAT(pushes, ElementsAre());
  // Ren's reply and Mika's first make 2, and the loop adds 18. The post then has 20 replies, and
  // the next one is refused.
  for (int count = 2; count < 20; ++count) mika.Send(reply);
  EXPECT_EQ(mika.ResultOf(reply), ::enm::ERROR_BAD_PARAMERTER);
}

TEST_F(CommunityTest, ATeamIsInvitedToAndHeardByItsMembersOnly) {
  Group<::Home::GetTeam::Res> team{.id = 12};
  // The team's id and this date together form the name of its voice channel, "12-345".
  team.record.mutable_team()->set_createdate(345);
  service->Storage().Save(team, std::array{mikasId});
  EXPECT_EQ(mika.Send(Post("join us", "hashtag: 7")).posttweet().tweet().teaminvitation().teamid(), 12);

  const auto join = [](int64_t userId, std::string_view channel) {
    return fmt::format("vivoxJoin {{ vivoxUserId: '{}' vivoxChannelId: '{}' }}", userId, channel);
  };
  EXPECT_FALSE(mika.Send(join(mikasId, "12-345")).vivoxjoin().vivoxjointoken().empty());
  // A wrong date is refused even to a member. Ren is no member, and naming Mika as the user
  // doesn't help, because the session decides who asks.
  EXPECT_EQ(mika.ResultOf(join(mikasId, "12-346")), ::enm::ERROR_PERMISSION);
  EXPECT_EQ(ren.ResultOf(join(rensId, "12-345")), ::enm::ERROR_PERMISSION);
  EXPECT_EQ(ren.ResultOf(join(mikasId, "12-345")), ::enm::ERROR_PERMISSION);
}

TEST_F(CommunityTest, RefusesPostsThatNoClientWrites) {
  const std::pair<std::string, ::enm::Result> cases[] = {
      {Post(""), ::enm::ERROR_BAD_PARAMERTER},
      {Post(std::string(129, 'x')), ::enm::ERROR_BAD_PARAMERTER},
      {Post("x", "hashtag: 99"), ::enm::ERROR_BAD_PARAMERTER},
      {Post("x", "hashtag: 7"), ::enm::ERROR_PERMISSION},  // invites to a team that isn't there
      {Post("x", "hashtag: 8"), ::enm::ERROR_PERMISSION},
      {"replyTweet { tweetId: 99 message: 'x' }", ::enm::ERROR_BAD_PARAMERTER},
      {"getTimeline { limit: 0 }", ::enm::ERROR_BAD_PARAMERTER},
      {"getTimeline { limit: 101 }", ::enm::ERROR_BAD_PARAMERTER},
      {"getTimeline { limit: 1 offsetId: -1 }", ::enm::ERROR_BAD_PARAMERTER},
  };
  for (const auto& [request, result] : cases) EXPECT_EQ(mika.ResultOf(request), result) << request;
  // None of the refused posts may have been stored.
  EXPECT_THAT(Read(mika), ElementsAre());
}

}  // namespace
}  // namespace Qel::Serving
