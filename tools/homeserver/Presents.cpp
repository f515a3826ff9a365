/*
 * Keeps the present box in the `presents` table: the message itself in `bytes`, and beside it the
 * columns that the queries select by. SendPresent adds a row, GetPresent lists what is waiting,
 * and OpenPresent gives the rewards and writes the time into `received`. That column is both flag
 * and date: 0 means that the present is still in the box, and anything above moves it to the list
 * of GetPresentHistory.
 */
#include "tools/homeserver/Presents.h"

#include <set>

#include "proto/home.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/LoginBonuses.h"

namespace Qel::Serving {
namespace {

// So many received presents are kept for an account. OpenPresent deletes the older ones.
constexpr int64_t HistoryLength = 100;
constexpr int MostAtOnce = 1000;

// What both lists show of a present.
template <class Present>
void Read(const Database::Row& row, Present& present) {
  ::Home::GetPresent::Present stored;
  // Both queries must select the id first and the bytes second. The third column differs between
  // them, so the callers read it themselves.
  stored.ParseFromString(row.Bytes(1));
  // The id comes from the row, as the message was serialized before the row had one.
  present.set_id(row.Number(0));
  present.set_title(stored.title());
  present.set_caption(stored.caption());
  *present.mutable_reward() = stored.reward();
}

void GetPresent(Call& call, const ::Home::GetPresent::Req&, ::Home::GetPresent::Res& answer) {
  const int64_t userId = call.session.userId;
  for (const auto& row : call.store.Tables().Run(
           "SELECT id, bytes, ends FROM presents WHERE account = ? AND received = 0 AND ends > ? ORDER BY id DESC",
           {userId, call.site.clock.UnixTime()})) {
    Read(row, *answer.add_present());
    answer.mutable_present()->rbegin()->set_limitdate(row.Number(2));
  }
  const ::common::DailyLoginBonus bonus = DailyLoginBonusOf(call, userId);
  if (call.site.clock.UnixTime() < bonus.changeabledate()) *answer.mutable_dailyloginbonus() = bonus;
}

// A vault for which there is no slot stays in the box.
void OpenPresent(Call& call, const ::Home::OpenPresent::Req& request, ::Home::OpenPresent::Res& answer) {
  // Counts the ids as sent, before duplicates are dropped.
  if (request.presentid_size() > MostAtOnce) throw Refusal(::enm::ERROR_BAD_PARAMERTER, "so many presents at once");
  const int64_t userId = call.session.userId;
  const int64_t now = call.site.clock.UnixTime();
  Database& tables = call.store.Tables();
  Assets assets(call.store, call.site, userId);
  // The set drops repeated ids and goes upwards, so the present with the lowest id is first to get
  // a free vault slot.
  for (const int64_t id : std::set<int64_t>(request.presentid().begin(), request.presentid().end())) {
    const auto rows = tables.Run(
        "SELECT id, bytes FROM presents WHERE id = ? AND account = ? AND received = 0 AND ends > ?", {id, userId, now});
    // An id that is unknown, received, ended or another account's is skipped, and the rest are
    // still opened.
    if (rows.empty()) continue;
    ::Home::GetPresent::Present present;
    Read(rows[0], present);
    // The row isn't touched then, and the id is missing from the answer.
    if (!assets.Give(present.reward())) continue;
    tables.Run("UPDATE presents SET received = ? WHERE id = ?", {now, id});
    answer.add_receivedid(id);
  }
  assets.Save();
  *answer.mutable_reward() = assets.Totals();
  // Presents opened in one call share their time, so the id decides which of them are older. With
  // 103 received presents, three go. Those that ended unopened have `received` at 0 and aren't
  // deleted here.
  tables.Run(R"(DELETE FROM presents WHERE account = ? AND received > 0 AND id NOT IN (
                  SELECT id FROM presents WHERE account = ? AND received > 0 ORDER BY received DESC, id DESC LIMIT ?))",
             {userId, userId, HistoryLength});
}

void GetPresentHistory(Call& call, const ::Home::GetPresentHistory::Req&, ::Home::GetPresentHistory::Res& answer) {
  for (const auto& row : call.store.Tables().Run("SELECT id, bytes, received FROM presents WHERE account = ? AND "
                                                 "received > 0 ORDER BY received DESC, id DESC",
                                                 {call.session.userId})) {
    Read(row, *answer.add_present());
    answer.mutable_present()->rbegin()->set_recieveddate(row.Number(2));
  }
}

const Domain presents([](Handlers& handlers) {
  handlers.Add(Access::Player, GetPresent);
  handlers.Add(Access::Player, OpenPresent);
  handlers.Add(Access::Player, GetPresentHistory);
});

}  // namespace

void SendPresent(Context& context, int64_t userId, const std::string& title, const std::string& caption,
                 const ::common::Reward& reward) {
  constexpr int64_t LifeSeconds = 30 * SecondsOfADay;
  ::Home::GetPresent::Present present;
  present.set_title(title);
  present.set_caption(caption);
  *present.mutable_reward() = reward;
  // The same value goes into the `ends` column, which is the one that the queries compare and the
  // list shows.
  present.set_limitdate(context.site.clock.UnixTime() + LifeSeconds);
  context.store.Tables().Run("INSERT INTO presents (account, ends, bytes) VALUES (?, ?, ?)",
                             {userId, present.limitdate(), present.SerializeAsString()});
}

}  // namespace Qel::Serving
