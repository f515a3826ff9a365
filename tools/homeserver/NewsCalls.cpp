/*
 * Answers what the home screen asks for: the news and banners of the day, the numbers on its
 * badges, and the end of the requests for a review. News comes from the master data, filtered by
 * date on every call. Badges are counted afresh from presents, missions and posts, and nothing is
 * marked as seen by it, so they stay until other calls change what they count.
 */
#include <chrono>
#include <cstdio>

#include "proto/account.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/NewsData.pb.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

// The start of a day such as "2026/12/27", or `otherwise`.
int64_t DateFrom(const std::string& text, int64_t otherwise) {
  int year = 0;
  unsigned month = 0;
  unsigned day = 0;
  // All three numbers must be read, or the fallback is returned. The date becomes a count of days
  // since 1970: "1970/1/11" gives day 10, and so StartOfDay(10).
  if (std::sscanf(text.c_str(), "%d/%u/%u", &year, &month, &day) != 3) return otherwise;
  const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  return StartOfDay(std::chrono::sys_days(date).time_since_epoch().count());
}

void GetInformation(Call& call, const ::Home::GetInformation::Req&, ::Home::GetInformation::Res& answer) {
  // Day 36600 falls in early 2070, which serves as the end of news without an end date.
  constexpr int64_t Never = StartOfDay(100 * 366);
  const Texts texts(call.site);
  const int64_t now = call.site.clock.UnixTime();
  for (const auto& row : Rows<::NewsData::Store>(call.site)) {
    const int64_t start = DateFrom(row.start(), 0);
    const int64_t end = DateFrom(row.end(), Never);
    // The end is exclusive: news that ends on "2026/12/27" is last shown on the 26th.
    if (now < start || now >= end) continue;
    ::Home::GetInformation::TransitionUi screen{};
    // False if the row names no known screen. `fill` then leaves out the transition, and the entry
    // leads nowhere.
    const bool leads = ::Home::GetInformation::TransitionUi_Parse(row.screen(), &screen);
    // Generic because news and banners are different message types that share these fields.
    const auto fill = [&](auto& shown) {
      shown.set_startdate(start);
      shown.set_enddate(end);
      shown.set_bannerurl(row.bannerurl());
      if (!leads) return;
      shown.set_transitiontype(::Home::GetInformation::GAME);
      shown.set_transitionui(screen);
    };
    auto& news = *answer.add_news();
    fill(news);
    news.set_id(row.id());
    news.set_popup(row.popup());
    news.set_title(texts.Get(row.title()));
    news.set_body(texts.Get(row.body()));
    // A priority of 0 keeps a row out of the rotating banners, though it is still listed as news.
    if (row.priority() == 0) continue;
    auto& banner = *answer.add_rotationbanner();
    fill(banner);
    banner.set_priority(row.priority());
  }
}

// The replies to the player's latest posts since they last looked at the timeline.
void WriteNewReplies(const Call& call, ::Home::GetBadge::Res& answer) {
  const int64_t userId = call.session.userId;
  // Only read here. The same replies are reported again until that date moves on.
  const int64_t seen = call.store.Load<::Account::Logins>(userId).timelinedate();
  // Looks at the 20 newest posts alone, so a new reply to an older one is not reported.
  for (const auto& row :
       call.store.Tables().Run("SELECT bytes FROM posts WHERE author = ? ORDER BY id DESC LIMIT 20", {userId})) {
    ::common::TweetData post;
    post.ParseFromString(row.Bytes(0));
    for (const auto& reply : post.reply()) {
      // The player's own replies are not news to them.
      if (reply.date() > seen && reply.account().userid() != userId) answer.add_timelinemessage(reply.message());
    }
  }
}

void GetBadge(Call& call, const ::Home::GetBadge::Req&, ::Home::GetBadge::Res& answer) {
  // Counts presents that are neither received nor expired. A count yields one row even if nothing
  // matches, so the first row can be read without a check.
  const auto presents =
      call.store.Tables().Run("SELECT count(*) FROM presents WHERE account = ? AND received = 0 AND ends > ?",
                              {call.session.userId, call.site.clock.UnixTime()});
  answer.set_presentcount(int(presents[0].Number(0)));
  answer.set_missionrewardcount(CountMissionRewards(call, call.session.userId));
  WriteNewReplies(call, answer);
}

// Serves two calls that do the same, whether the player was led to the review or has finished it.
// The whole record is loaded and saved again, which keeps its other fields, such as the timeline
// date.
template <class Rpc>
void StopAskingForReview(Call& call, const typename Rpc::Req&, typename Rpc::Res&) {
  auto logins = call.store.Load<::Account::Logins>(call.session.userId);
  logins.set_wasaskedforreview(true);
  call.store.Save(call.session.userId, logins);
}

const Domain news([](Handlers& handlers) {
  handlers.Add(Access::Player, GetBadge);
  handlers.Add(Access::Player, GetInformation);
  handlers.Add(Access::Player, StopAskingForReview<::Home::ReadReviewLeading>);
  handlers.Add(Access::Player, StopAskingForReview<::Home::DoneReview>);
});

}  // namespace
}  // namespace Qel::Serving
