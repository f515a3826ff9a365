/*
 * Answers a player's calls to read a page of posts, write a post and reply to one. A post is
 * stored as one serialized message, replies included, and its hashtags are repeated in post_tags
 * so that they can be searched. Reading replaces the stored names and icons by those in the
 * authors' present profiles. Writing checks the text, stores the post and then leaves notes for
 * others in the outbox.
 */
#include <set>

#include "proto/account.pb.h"
#include "proto/battle_host.pb.h"
#include "proto/home.pb.h"
#include "proto/home_push.pb.h"
#include "proto/tables/Hashtag.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Input.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Players.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

constexpr int LargestPage = 100;
constexpr int LongestPost = 128;
constexpr int TeamTag = 1;  // the types of Hashtag that invite
constexpr int RoomTag = 3;
// If the first post had id 1, a client asking for what is older would send 0 and get the newest
// page again. With id 2 it sends 1, which matches nothing.
constexpr int64_t FirstPost = 2;  // a client asks for what is older than its last post by that id less 1, and 0 is all

void CheckText(const std::string& text) {
  if (text.empty() || Utf16Length(text) > LongestPost)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a post has 1 to 128 characters");
}

::common::TweetData::Account AccountOf(const Call& call, int64_t userId) {
  const auto profile = call.store.Load<::common::User>(userId).profile();
  ::common::TweetData::Account author;
  author.set_userid(profile.userid());
  author.set_name(profile.name());
  author.set_icon(profile.icon());
  author.set_accounttype(profile.accounttype());
  return author;
}

::common::TweetData::Account Author(const Call& call) { return AccountOf(call, call.session.userId); }

// A stored post, with the present names and icons of those who wrote it.
::common::TweetData ReadPost(const Call& call, const Database::Row& row) {
  ::common::TweetData post;
  post.ParseFromString(row.Bytes(0));
  *post.mutable_account() = AccountOf(call, post.account().userid());
  for (auto& reply : *post.mutable_reply()) *reply.mutable_account() = AccountOf(call, reply.account().userid());
  return post;
}

// A note on top of the receiver's screen, unless they have switched that kind off.
void Notify(Call& call, int64_t userId, ::Notification::Remote::Type type, ::common::AppConfig::Type setting,
            std::string_view title, const std::string& message) {
  const auto settings = call.store.Load<::Home::GetConfig::Res>(userId);
  const auto entry = std::ranges::find(settings.appconfig(), setting, &::common::AppConfig::type);
  // A missing entry, or one without a value, counts as switched on; just an explicit false stops
  // the note.
  if (entry != settings.appconfig().end() && entry->has_boolvalue() && !entry->boolvalue()) return;
  const Texts texts(call.site);
  ::Push push;
  auto& note = *push.mutable_notification()->mutable_remote();
  note.set_type(type);
  note.set_title(texts.Get(title));
  // The name is that of the caller who wrote the message, not of the receiver.
  note.set_body(texts.Get("TWEET_TEXT", Author(call).name(), message));
  call.outbox.Push(userId, push);
}

std::vector<Database::Row> FindPosts(Call& call, const ::Home::GetTimeline::Req& request) {
  Database& tables = call.store.Tables();
  // With the largest number in place of 0, the same condition serves the first page and later
  // ones. After a page with posts 9, 8 and 7 the client sends 6, and the next page starts at post
  // 6 itself.
  const int64_t newest = request.offsetid() == 0 ? INT64_MAX : request.offsetid();
  const int64_t count = request.limit();
  switch (request.filter()) {
    case ::Home::GetTimeline::Req::MYSELF:
    case ::Home::GetTimeline::Req::ACOOUNT: {
      const bool isOwn = request.filter() == ::Home::GetTimeline::Req::MYSELF;
      return tables.Run("SELECT bytes FROM posts WHERE author = ? AND id <= ? ORDER BY id DESC LIMIT ?",
                        {isOwn ? call.session.userId : request.userid(), newest, count});
    }
    case ::Home::GetTimeline::Req::FAVORITE:
      return tables.Run(R"(SELECT bytes FROM posts WHERE id <= ? AND author IN
                             (SELECT followed FROM follows WHERE follower = ? AND favourite = 1)
                           ORDER BY id DESC LIMIT ?)",
                        {newest, call.session.userId, count});
    // post_tags has a row for each pair of tag and post, so the join finds the posts of a tag
    // without parsing any bytes.
    case ::Home::GetTimeline::Req::HASHTAG:
      return tables.Run(R"(SELECT bytes FROM post_tags JOIN posts ON id = post
                           WHERE tag = ? AND post <= ? ORDER BY post DESC LIMIT ?)",
                        {int64_t{request.hashtag()}, newest, count});
    // A filter that has no case above gets the posts of all players.
    default: return tables.Run("SELECT bytes FROM posts WHERE id <= ? ORDER BY id DESC LIMIT ?", {newest, count});
  }
}

void GetTimeline(Call& call, const ::Home::GetTimeline::Req& request, ::Home::GetTimeline::Res& answer) {
  // The limit goes straight into the queries, where SQLite takes a negative LIMIT as no limit at
  // all.
  if (request.limit() < 1 || request.limit() > LargestPage || request.offsetid() < 0)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a page has 1 to 100 posts");
  if (request.filter() == ::Home::GetTimeline::Req::ACOOUNT) {
    if (!IsPlayer(call.store, request.userid())) throw Refusal(::enm::ERROR_PLAYER_NOT_FOUND, "no such player");
    WriteProfile(call, call.session.userId, request.userid(), *answer.mutable_profile());
  }
  // The visit is recorded for whichever filter or page was asked, even if no post is found.
  auto logins = call.store.Load<::Account::Logins>(call.session.userId);
  logins.set_timelinedate(call.site.clock.UnixTime());
  call.store.Save(call.session.userId, logins);
  for (const auto& row : FindPosts(call, request)) *answer.add_tweet() = ReadPost(call, row);
}

// What joins a post that invites. The client names neither.
void Invite(const Call& call, int tagType, ::common::TweetData& post) {
  // The id comes from the group that the caller is in, so a post can't invite to a team or room of
  // others. Tags of other types leave the post as it is.
  if (tagType == TeamTag) {
    const auto team = call.store.GroupOf<::Home::GetTeam::Res>(call.session.userId);
    if (!team) throw Refusal(::enm::ERROR_PERMISSION, "the player is in no team");
    post.mutable_teaminvitation()->set_teamid(int(team->id));
  }
  if (tagType == RoomTag) {
    const auto room = call.store.GroupOf<::Battle::HostedRoom>(call.session.userId);
    if (!room) throw Refusal(::enm::ERROR_PERMISSION, "the player is in no room");
    post.mutable_custombattleinvitation()->set_roomid(room->record.room().roomid());
  }
}

void PostTweet(Call& call, const ::Home::PostTweet::Req& request, ::Home::PostTweet::Res& answer) {
  CheckText(request.message());
  // The set drops repeated tags: 5, 3, 5 becomes 3, 5. Otherwise a repeated tag would get two rows
  // in post_tags, and a search for it would show the post twice.
  const std::set<int> tags(request.hashtag().begin(), request.hashtag().end());
  auto& post = *answer.mutable_tweet();
  const auto known = Rows<::Hashtag::Store>(call.site);
  for (const int id : tags) {
    const auto tag = std::ranges::find(known, id, &::Hashtag::Item::id);
    if (tag == known.end()) throw Refusal(::enm::ERROR_BAD_PARAMERTER, fmt::format("there is no hashtag {}", id));
    Invite(call, tag->type(), post);
    post.add_hashtag(id);
  }

  Database& tables = call.store.Tables();
  // The id must be known before the insert, because the stored bytes contain it. SQLite keeps the
  // highest id used in sqlite_sequence; with no row there, last is 0 and the post gets max(2, 1) =
  // 2, and the next one gets 3.
  const int64_t last =
      tables.Run("SELECT coalesce(max(seq), 0) FROM sqlite_sequence WHERE name = 'posts'")[0].Number(0);
  post.set_id(std::max(FirstPost, last + 1));
  *post.mutable_account() = Author(call);
  post.set_message(request.message());
  post.set_date(call.site.clock.UnixTime());
  // The post is complete by now, invitation and tags included: what is set on it later would reach
  // the answer but not the table.
  tables.Run("INSERT INTO posts VALUES (?, ?, ?, ?)",
             {post.id(), call.session.userId, post.date(), post.SerializeAsString()});
  for (const int id : tags) tables.Run("INSERT INTO post_tags VALUES (?, ?)", {int64_t{id}, post.id()});

  const bool invites = post.has_teaminvitation() || post.has_custombattleinvitation();
  // Those who follow the author without marking them as a favourite get no note. An invitation is
  // announced as such instead of as a new post, so nobody gets two notes for one post.
  for (const auto& fan :
       tables.Run("SELECT follower FROM follows WHERE followed = ? AND favourite = 1", {call.session.userId})) {
    Notify(call, fan.Number(0), invites ? ::Notification::Remote::TEAM_INVITATION : ::Notification::Remote::TWEET_NEW,
           invites ? ::common::AppConfig::CONFIG_NOTIFICATION_TWEET_TEAM_INVITATION
                   : ::common::AppConfig::CONFIG_NOTIFICATION_TWEET_NEW,
           invites ? "TWEET_INVITATION" : "TWEET_NEW", request.message());
  }
  // A post that invites to a team counts for both missions, one that invites to a room just for
  // the first.
  CountMission(call, call.session.userId, MissionTarget::Post);
  if (post.has_teaminvitation()) CountMission(call, call.session.userId, MissionTarget::TeamInvitation);
}

void ReplyTweet(Call& call, const ::Home::ReplyTweet::Req& request, ::Home::ReplyTweet::Res& answer) {
  CheckText(request.message());
  const auto rows = call.store.Tables().Run("SELECT bytes FROM posts WHERE id = ?", {request.tweetid()});
  if (rows.empty()) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "there is no such post");
  auto& post = *answer.mutable_tweet();
  post = ReadPost(call, rows[0]);
  // Checked before adding: if the table allows 10 replies, a post with 9 takes one more and a post
  // with 10 refuses it.
  if (post.reply_size() >= int(Tuning(call.site, "TIMELINE_01").param01()))
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "that post has all the replies that it can have");
  auto& reply = *post.add_reply();
  *reply.mutable_account() = Author(call);
  reply.set_message(request.message());
  reply.set_date(call.site.clock.UnixTime());
  // Replies have no table of their own, so the whole post is written back, along with the names
  // and icons that ReadPost has just refreshed. Its id and date stay, so a reply doesn't move it
  // up the timeline.
  call.store.Tables().Run("UPDATE posts SET bytes = ? WHERE id = ?", {post.SerializeAsString(), post.id()});
  // Who replies to their own post gets neither note nor badge.
  if (post.account().userid() != call.session.userId) {
    Notify(call, post.account().userid(), ::Notification::Remote::TWEET_REPLY,
           ::common::AppConfig::CONFIG_NOTIFICATION_TWEET_REPLY, "TWEET_REPLY", request.message());
    ::Push badge;  // for those too who want no note
    badge.mutable_badgeevent();
    call.outbox.Push(post.account().userid(), badge);
  }
}

const Domain timeline([](Handlers& handlers) {
  handlers.Add(Access::Player, GetTimeline);
  handlers.Add(Access::Player, PostTweet);
  handlers.Add(Access::Player, ReplyTweet);
});

}  // namespace
}  // namespace Qel::Serving
