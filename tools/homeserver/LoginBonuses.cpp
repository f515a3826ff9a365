/*
 * Gives login bonuses when a player first asks for popups on a game day, and lets the player
 * choose the next day's bonus. GetPopup compares the stored Logins record with today, sends the
 * bonuses as presents and describes them in its answer. SetNextDayLoginBonus stores a choice in
 * the same record, which GiveDailyBonus reads on a later day. Both kinds of bonus come from one
 * table, where rows with a day above 0 belong to an account's first days.
 */
#include "tools/homeserver/LoginBonuses.h"

#include <chrono>

#include "proto/account.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/LoginBonus.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Presents.h"
#include "tools/homeserver/RowReward.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

// Callers store positions in this list, as the daily choice and as the count of first days, so a
// change to the table's order changes what they refer to.
std::vector<::LoginBonus::Item> BonusRows(const Site& site, bool ofFirstDays) {
  auto rows = Rows<::LoginBonus::Store>(site);
  std::erase_if(rows, [=](const auto& row) { return (row.day() > 0) != ofFirstDays; });
  return rows;
}

// "2026/12/27", of one of the game's days.
std::string DateOf(int64_t day) {
  // Days count from the Unix epoch: 0 gives "1970/01/01" and 31 gives "1970/02/01".
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(day))};
  return fmt::format("{}/{:02}/{:02}", int(date.year()), unsigned(date.month()), unsigned(date.day()));
}

void GiveDailyBonus(Call& call, Assets& assets, ::Account::Logins& logins) {
  const auto choices = BonusRows(call.site, false);
  if (choices.empty()) return;
  // The stored choice may no longer hold, because the table got shorter or the membership ended.
  // With 3 choices, a stored 3 falls back to the first row. A choice that holds is kept for the
  // following days too.
  const bool isOpen = logins.choice() < std::ssize(choices) && (!choices[logins.choice()].onlyvip() || assets.IsVip());
  if (!isOpen) logins.set_choice(0);
  // Kept as a row's id, apart from the choice, so today's reward can still be shown after the
  // player has chosen another for tomorrow.
  logins.set_todaysid(choices[logins.choice()].id());
  const Texts texts(call.site);
  SendPresent(call, call.session.userId, texts.Get("LOGIN_BONUS"), texts.Get("LOGIN_BONUS_CAPTION"),
              RewardOf(call.site, choices[logins.choice()]));
}

// One for each of an account's first days, whenever they are.
void GiveFirstDaysBonus(Call& call, Assets& assets, ::Account::Logins& logins, ::Home::GetPopup::Res& answer) {
  const auto days = BonusRows(call.site, true);
  // The number of bonuses received so far is also the index of the next one.
  const int today = logins.firstdays();
  // A members' bonus isn't counted when it is withheld, so the same row is tried again on the next
  // login day.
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
  // The last day if the player comes daily from now on. With 7 rows, index 2 on day 100 gives 100
  // + 7 - 1 - 2 = 104, and each missed day moves it back by one.
  popup.set_enddate(DateOf(logins.day() + std::ssize(days) - 1 - today));
}

void GetPopup(Call& call, const ::Home::GetPopup::Req&, ::Home::GetPopup::Res& answer) {
  const int64_t userId = call.session.userId;
  auto logins = call.store.Load<::Account::Logins>(userId);
  // Set before the early return, so later calls on the same day get it too.
  answer.set_leadreview(!logins.wasaskedforreview());
  const int64_t today = DayOf(call.site.clock.UnixTime());
  if (logins.day() == today) return;
  // Moves even if this day's bonus was given before, since SetNextDayLoginBonus accepts a choice
  // only while this is today.
  logins.set_day(today);
  Assets assets(call.store, call.site, userId);
  const bool isFirst = assets.Once(fmt::format("login {}", today));  // the clock may have gone back to that day
  if (isFirst) {
    GiveDailyBonus(call, assets, logins);
    GiveFirstDaysBonus(call, assets, logins, answer);
  }
  call.store.Save(userId, logins);
  // Loads the record from the store again, so it has to follow the Save.
  if (isFirst) *answer.mutable_dailyloginbonus() = DailyLoginBonusOf(call, userId);
}

void SetNextDayLoginBonus(Call& call, const ::Home::SetNextDayLoginBonus::Req& request,
                          ::Home::SetNextDayLoginBonus::Res&) {
  const int64_t userId = call.session.userId;
  auto logins = call.store.Load<::Account::Logins>(userId);
  // The id is the day number that DailyLoginBonusOf sent. A choice from yesterday's popup is
  // refused, as is one made before GetPopup has run today.
  if (request.dailyloginbonusid() != logins.day() || logins.day() != DayOf(call.site.clock.UnixTime()))
    throw Refusal(::enm::ERROR_PASSED_DATE, "that day's choice is over");
  const auto choices = BonusRows(call.site, false);
  if (request.rewardidx() < 0 || request.rewardidx() >= std::ssize(choices))
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "there is no such choice");
  // GiveDailyBonus checks this again, as the membership may end before the bonus is given.
  if (choices[request.rewardidx()].onlyvip() && !Assets(call.store, call.site, userId).IsVip())
    throw Refusal(::enm::ERROR_PERMISSION, "that choice is for members");
  logins.set_choice(request.rewardidx());
  call.store.Save(userId, logins);
}

const Domain loginBonuses([](Handlers& handlers) {
  handlers.Add(Access::Player, GetPopup);
  handlers.Add(Access::Player, SetNextDayLoginBonus);
});

}  // namespace

::common::DailyLoginBonus DailyLoginBonusOf(Context& context, int64_t userId) {
  const auto logins = context.store.Load<::Account::Logins>(userId);
  ::common::DailyLoginBonus bonus;
  // The reward stays unset if the table has no row with that id.
  if (const auto today = FindRow<::LoginBonus::Store>(context.site, logins.todaysid()))
    *bonus.mutable_reward() = RewardOf(context.site, *today);
  for (const auto& row : BonusRows(context.site, false)) *bonus.add_nextdayreward() = RewardOf(context.site, row);
  bonus.set_nextdayrewardidx(logins.choice());
  // The choice closes when the next game day starts: for day 100, at the start of day 101.
  bonus.set_changeabledate(StartOfDay(logins.day() + 1));
  bonus.set_dailyloginbonusid(int(logins.day()));
  return bonus;
}

}  // namespace Qel::Serving
