#include <chrono>
#include <cstdio>

#include "proto/account.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/LoginBonus.pb.h"
#include "proto/tables/NewsData.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/LoginBonuses.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Presents.h"
#include "tools/homeserver/RowReward.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

std::vector<::LoginBonus::Item> BonusRows(const Site& site, bool ofFirstDays) {
  auto rows = Rows<::LoginBonus::Store>(site);
  std::erase_if(rows, [=](const auto& row) { return (row.day() > 0) != ofFirstDays; });
  return rows;
}

// "2026/12/27", of one of the game's days.
std::string DateOf(int64_t day) {
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day))};
  return fmt::format("{}/{:02}/{:02}", int(date.year()), unsigned(date.month()), unsigned(date.day()));
}

void GiveDailyBonus(Call& call, Assets& assets, ::Account::Logins& logins) {
  const auto choices = BonusRows(call.site, false);
  if (choices.empty()) return;
  const bool isOpen = logins.choice() < std::ssize(choices) && (!choices[logins.choice()].onlyvip() || assets.IsVip());
  if (!isOpen) logins.set_choice(0);
  logins.set_todaysid(choices[logins.choice()].id());
  const Texts texts(call.site);
  SendPresent(call, call.session.userId, texts.Get("LOGIN_BONUS"), texts.Get("LOGIN_BONUS_CAPTION"),
              RewardOf(call.site, choices[logins.choice()]));
}

// One for each of an account's first days, whenever they are.
void GiveFirstDaysBonus(Call& call, Assets& assets, ::Account::Logins& logins, ::Home::GetPopup::Res& answer) {
  const auto days = BonusRows(call.site, true);
  const int today = logins.firstdays();
  if (today >= std::ssize(days) || (days[today].onlyvip() && !assets.IsVip())) return;
  if (today == 0) logins.set_firstdate(logins.day());
  logins.set_firstdays(today + 1);

  const Texts texts(call.site);
  SendPresent(call, call.session.userId, texts.Get("SEVEN_DAYS_BONUS"),
              texts.Get("SEVEN_DAYS_BONUS_CAPTION", today + 1), RewardOf(call.site, days[today]));
  auto& popup = *answer.add_sevendaysloginbonus();
  popup.set_title(texts.Get("SEVEN_DAYS_BONUS"));
  popup.set_bannerurl("${BASE_URL}banner/seven_days.png");
  for (const auto& day : days) *popup.add_reward() = RewardOf(call.site, day);
  popup.set_todayrewardindex(today);
  popup.set_startdate(DateOf(logins.firstdate()));
  popup.set_enddate(DateOf(logins.day() + std::ssize(days) - 1 - today));
}

void GetPopup(Call& call, const ::Home::GetPopup::Req&, ::Home::GetPopup::Res& answer) {
  const int64_t userId = call.session.userId;
  auto logins = call.store.Load<::Account::Logins>(userId);
  answer.set_leadreview(!logins.wasaskedforreview());
  const int64_t today = DayOf(call.site.clock.UnixTime());
  if (logins.day() == today) return;
  logins.set_day(today);
  Assets assets(call.store, call.site, userId);
  const bool isFirst = assets.Once(fmt::format("login {}", today));  // the clock may have gone back to that day
  if (isFirst) {
    GiveDailyBonus(call, assets, logins);
    GiveFirstDaysBonus(call, assets, logins, answer);
  }
  call.store.Save(userId, logins);
  if (isFirst) *answer.mutable_dailyloginbonus() = DailyLoginBonusOf(call, userId);
}

void SetNextDayLoginBonus(Call& call, const ::Home::SetNextDayLoginBonus::Req& request,
                          ::Home::SetNextDayLoginBonus::Res&) {
  const int64_t userId = call.session.userId;
  auto logins = call.store.Load<::Account::Logins>(userId);
  if (request.dailyloginbonusid() != logins.day() || logins.day() != DayOf(call.site.clock.UnixTime()))
    throw Refusal(::enm::ERROR_PASSED_DATE, "that day's choice is over");
  const auto choices = BonusRows(call.site, false);
  if (request.rewardidx() < 0 || request.rewardidx() >= std::ssize(choices))
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "there is no such choice");
  if (choices[request.rewardidx()].onlyvip() && !Assets(call.store, call.site, userId).IsVip())
    throw Refusal(::enm::ERROR_PERMISSION, "that choice is for members");
  logins.set_choice(request.rewardidx());
  call.store.Save(userId, logins);
}

// The start of a day such as "2026/12/27", or `otherwise`.
int64_t DateFrom(const std::string& text, int64_t otherwise) {
  int year = 0;
  unsigned month = 0;
  unsigned day = 0;
  if (std::sscanf(text.c_str(), "%d/%u/%u", &year, &month, &day) != 3) return otherwise;
  const std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(month), std::chrono::day(day)};
  return StartOfDay(std::chrono::sys_days(date).time_since_epoch().count());
}

void GetInformation(Call& call, const ::Home::GetInformation::Req&, ::Home::GetInformation::Res& answer) {
  constexpr int64_t Never = StartOfDay(100 * 366);
  const Texts texts(call.site);
  const int64_t now = call.site.clock.UnixTime();
  for (const auto& row : Rows<::NewsData::Store>(call.site)) {
    const int64_t start = DateFrom(row.start(), 0);
    const int64_t end = DateFrom(row.end(), Never);
    if (now < start || now >= end) continue;
    ::Home::GetInformation::TransitionUi screen{};
    const bool leads = ::Home::GetInformation::TransitionUi_Parse(row.screen(), &screen);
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
    if (row.priority() == 0) continue;
    auto& banner = *answer.add_rotationbanner();
    fill(banner);
    banner.set_priority(row.priority());
  }
}

// The replies to the player's latest posts since they last looked at the timeline.
void WriteNewReplies(const Call& call, ::Home::GetBadge::Res& answer) {
  const int64_t userId = call.session.userId;
  const int64_t seen = call.store.Load<::Account::Logins>(userId).timelinedate();
  for (const auto& row :
       call.store.Tables().Run("SELECT bytes FROM posts WHERE author = ? ORDER BY id DESC LIMIT 20", {userId})) {
    ::common::TweetData post;
    post.ParseFromString(row.Bytes(0));
    for (const auto& reply : post.reply()) {
      if (reply.date() > seen && reply.account().userid() != userId) answer.add_timelinemessage(reply.message());
    }
  }
}

void GetBadge(Call& call, const ::Home::GetBadge::Req&, ::Home::GetBadge::Res& answer) {
  const auto presents =
      call.store.Tables().Run("SELECT count(*) FROM presents WHERE account = ? AND received = 0 AND ends > ?",
                              {call.session.userId, call.site.clock.UnixTime()});
  answer.set_presentcount(int(presents[0].Number(0)));
  answer.set_missionrewardcount(CountMissionRewards(call, call.session.userId));
  WriteNewReplies(call, answer);
}

template <class Rpc>
void StopAskingForReview(Call& call, const typename Rpc::Req&, typename Rpc::Res&) {
  auto logins = call.store.Load<::Account::Logins>(call.session.userId);
  logins.set_wasaskedforreview(true);
  call.store.Save(call.session.userId, logins);
}

const Domain news([](Handlers& handlers) {
  handlers.Add(Access::Player, GetBadge);
  handlers.Add(Access::Player, GetInformation);
  handlers.Add(Access::Player, GetPopup);
  handlers.Add(Access::Player, SetNextDayLoginBonus);
  handlers.Add(Access::Player, StopAskingForReview<::Home::ReadReviewLeading>);
  handlers.Add(Access::Player, StopAskingForReview<::Home::DoneReview>);
});

}  // namespace

::common::DailyLoginBonus DailyLoginBonusOf(Context& context, int64_t userId) {
  const auto logins = context.store.Load<::Account::Logins>(userId);
  ::common::DailyLoginBonus bonus;
  if (const auto today = FindRow<::LoginBonus::Store>(context.site, logins.todaysid()))
    *bonus.mutable_reward() = RewardOf(context.site, *today);
  for (const auto& row : BonusRows(context.site, false)) *bonus.add_nextdayreward() = RewardOf(context.site, row);
  bonus.set_nextdayrewardidx(logins.choice());
  bonus.set_changeabledate(StartOfDay(logins.day() + 1));
  bonus.set_dailyloginbonusid(int(logins.day()));
  return bonus;
}

}  // namespace Qel::Serving
