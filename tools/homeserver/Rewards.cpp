#include "tools/homeserver/Rewards.h"

#include "proto/tables/GangLicense.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/VaultData.pb.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

constexpr int64_t BonusForEachPlace = 2000;  // counted up from the last place that scores
constexpr int64_t MostDollarsInABattle = 10'000'000;
constexpr int ExpForABattle = 50;
constexpr int ExpForEachPlace = 10;

int64_t DailyLimit(const Site& site) { return Rows<::GangLicense::Store>(site).front().dailybattledollerlimit(); }

// 0 for a place that doesn't score.
int PlacesAboveTheLine(const ::BattleRank::Item& rank, int place) {
  return place >= 1 && place <= rank.ratingtargetorder() ? rank.ratingtargetorder() - place + 1 : 0;
}

}  // namespace

::BattleRank::Item RankAt(const Site& site, int points) {
  auto ranks = Rows<::BattleRank::Store>(site);
  std::ranges::sort(ranks, {}, &::BattleRank::Item::uppoint);
  const auto above = std::ranges::upper_bound(ranks, points, {}, &::BattleRank::Item::uppoint);
  return above == ranks.begin() ? ranks.front() : *std::prev(above);
}

int PointsFor(const ::BattleRank::Item& rank, int place) {
  const int above = PlacesAboveTheLine(rank, place);
  return above > 0 ? rank.ratingwin() * above / rank.ratingtargetorder() : -std::abs(rank.ratinglose());
}

void MarkActive(const Clock& clock, ::common::User& user) {
  const int64_t now = clock.UnixTime();
  if (DayOf(user.profile().lastactivedate()) != DayOf(now)) user.mutable_battledollar()->set_dailydollar(0);
  user.mutable_profile()->set_lastactivedate(now);
}

void BookDollars(Context& context, int64_t userId, int64_t won, int64_t bonus, ::Home::GetBattleResult::Res& result) {
  Store& store = context.store;
  const Site& site = context.site;
  const auto tuning = Rows<::ParamAll::Store>(site);
  const auto vaultRule = std::ranges::find(tuning, "VAULT_01", &::ParamAll::Item::name);
  if (vaultRule == tuning.end() || vaultRule->param01() < 1)
    throw Refusal(::enm::ERROR_DB_INCONSISTENCY, "the master data has no VAULT_01");
  const auto dollarsForAVault = int64_t(vaultRule->param01());
  const auto slots = int(vaultRule->param02());
  const int vaultId = Rows<::VaultData::Store>(site).front().id();

  auto user = store.Load<::common::User>(userId);
  auto vaults = store.Load<::Home::GetVault::Res>(userId);
  MarkActive(site.clock, user);
  const int64_t leftToday = std::max<int64_t>(0, DailyLimit(site) - user.battledollar().dailydollar());
  const int64_t total = std::min(won + bonus, leftToday);
  auto& vaultReward = *result.mutable_rewardvault();
  vaultReward.set_beforedollar(user.battledollar().vaultdollar());
  vaultReward.set_adddollar(total);
  const int64_t saved = vaultReward.beforedollar() + total;
  for (int64_t left = saved / dollarsForAVault; left > 0; --left) {
    if (vaults.vault_size() >= slots) {
      vaultReward.add_overflowvaultid(vaultId);
      continue;
    }
    auto& vault = *vaults.add_vault();
    vault.set_index(vaults.vault_size() - 1);
    vault.set_vaultid(vaultId);
    vaultReward.add_vaultid(vaultId);
  }
  user.mutable_battledollar()->set_vaultdollar(saved % dollarsForAVault);
  user.mutable_battledollar()->set_dailydollar(user.battledollar().dailydollar() + total);
  user.set_dollar(user.dollar() + total);
  store.Save(userId, user);
  store.Save(userId, vaults);

  auto& dollars = *result.mutable_rewarddollar();
  dollars.set_winningdoller(won);
  dollars.set_rankeddollar(bonus);
  dollars.set_availabledollar(leftToday - total);
  dollars.set_totaldollar(total);
  dollars.set_dollaroverrite(user.dollar());
  *dollars.mutable_battledollar() = user.battledollar();
}

::Home::GetBattleResult::Res BookScore(Context& context, const ::Battle::PlayerScore& score) {
  Store& store = context.store;
  const Site& site = context.site;
  ::Home::GetBattleResult::Res result;
  auto user = store.Load<::common::User>(score.userid());
  ::common::BattleRank& held = *user.mutable_battlerank();
  *result.mutable_rankbattleresult()->mutable_battlerankbefore() = held;

  // What a bot has done in a player's place earns the player nothing.
  const bool hasStayed = score.status() == ::Battle::PlayerScore::SUCCESS;
  const int place = hasStayed ? score.rank() : 0;
  const ::BattleRank::Item before = RankAt(site, held.point());
  held.set_point(std::max(0, held.point() + PointsFor(before, place)));
  held.set_rankid(RankAt(site, held.point()).id());
  held.set_bestrankid(std::max(held.bestrankid(), held.rankid()));
  user.mutable_profile()->set_battlerankid(held.rankid());
  *result.mutable_rankbattleresult()->mutable_battlerankoverrite() = held;
  if (hasStayed) user.set_exp(user.exp() + ExpForABattle + ExpForEachPlace * PlacesAboveTheLine(before, place));
  result.set_accountexp(user.exp());
  store.Save(score.userid(), user);

  const int64_t won = hasStayed ? std::clamp<int64_t>(score.dollar(), 0, MostDollarsInABattle) : 0;
  BookDollars(context, score.userid(), won, BonusForEachPlace * PlacesAboveTheLine(before, place), result);
  return result;
}

}  // namespace Qel::Serving
