/*
 * Books what a battle brings one player, both in the account and in the result for the client.
 * BookScore changes the rank points first, then the experience with its level bonuses, then
 * dollars and vaults through BookDollars. One Save follows, and the match is counted last. Points
 * and place bonus both go by the rank held before the battle. A player whose status isn't SUCCESS
 * is treated as having place 0 and no dollars, which still costs points in a ranked match.
 */
#include "tools/homeserver/Rewards.h"

#include "proto/tables/AccountExp.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/VaultContent.pb.h"
#include "tools/homeserver/Chance.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Presents.h"
#include "tools/homeserver/RowReward.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

// BookScore cuts the dollars of a score down to this before they are added to anything.
constexpr int64_t MostDollarsInABattle = 10'000'000;

int DrawVault(const Site& site) {
  const auto kinds = Rows<::VaultContent::Store>(site);
  std::vector<double> weights;
  // The weights stand in the order of the rows, so the drawn index fits both lists.
  for (const auto& kind : kinds) weights.push_back(kind.weight());
  return kinds[DrawByWeight(weights)].id();
}

// Each account level that the experience has reached brings credits, and members more. They wait in the present box.
void RewardLevels(Context& context, Assets& assets, int expBefore, ::Home::GetBattleResult::Res& result) {
  const Site& site = context.site;
  const ::common::User& user = assets.User();
  const auto tuning = Tuning(site, "ACCOUNT_LEVEL_01");
  const auto credits = int(tuning.param01());
  const Texts texts(site);
  for (const auto& row : Rows<::AccountExp::Store>(site)) {
    // Going from 90 to 210 experience pays the levels at 100 and 200, but not one at 90 or 300.
    // Once comes last, so that it is asked only about levels reached just now.
    if (row.exp() <= expBefore || row.exp() > user.exp() || !assets.Once(fmt::format("level {}", row.level())))
      continue;
    // The result shows both parts to everyone, but only members are sent the second. It is what is
    // missing to the full factor: with 50 credits and a factor of 3, a member gets 50 and 100.
    auto& reached = *result.add_accountreward();
    reached.set_level(row.level());
    *reached.mutable_reward() = MakeReward(site, credits, 0, 0);
    *reached.mutable_vipreward() = MakeReward(site, credits * (int(tuning.param02()) - 1), 0, 0);
    const auto send = [&](const ::common::Reward& reward) {
      SendPresent(context, user.profile().userid(), texts.Get("LEVEL_BONUS"),
                  texts.Get("LEVEL_BONUS_CAPTION", row.level()), reward);
    };
    send(reached.reward());
    if (assets.IsVip()) send(reached.vipreward());
  }
  result.set_vip(assets.IsVip());
}

// 0 for a place that doesn't score.
int PlacesAboveTheLine(const ::BattleRank::Item& rank, int place) {
  // With a target of 4, places 1 to 4 give 4, 3, 2 and 1.
  return place >= 1 && place <= rank.ratingtargetorder() ? rank.ratingtargetorder() - place + 1 : 0;
}

}  // namespace

::BattleRank::Item RankAt(const Site& site, int points) {
  auto ranks = Rows<::BattleRank::Store>(site);
  std::ranges::sort(ranks, {}, &::BattleRank::Item::uppoint);
  // Finds the first rank that needs more points, and the one before it is held. With ranks from 0,
  // 100 and 300 points, 99 points hold the first and 100 the second. Points below the lowest rank
  // still give that rank.
  const auto above = std::ranges::upper_bound(ranks, points, {}, &::BattleRank::Item::uppoint);
  return above == ranks.begin() ? ranks.front() : *std::prev(above);
}

int PointsFor(const ::BattleRank::Item& rank, int place) {
  const int above = PlacesAboveTheLine(rank, place);
  // With a win of 40 and a target of 4, places 1 to 4 bring 40, 30, 20 and 10. Multiplying first
  // keeps the integer division from losing more than the last fraction. The loss is negative
  // whichever sign the table uses.
  return above > 0 ? rank.ratingwin() * above / rank.ratingtargetorder() : -std::abs(rank.ratinglose());
}

void MarkActive(const Clock& clock, ::common::User& user) {
  const int64_t now = clock.UnixTime();
  // Has to come before the date is overwritten, as the old one tells whether a new day has begun.
  if (DayOf(user.profile().lastactivedate()) != DayOf(now)) user.mutable_battledollar()->set_dailydollar(0);
  user.mutable_profile()->set_lastactivedate(now);
}

void BookDollars(Assets& assets, const Site& site, Earnings earned, ::Home::GetBattleResult::Res& result) {
  const auto dollarsForAVault = int64_t(Tuning(site, "VAULT_01").param01());
  // The number is a divisor further down.
  if (dollarsForAVault < 1) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, "VAULT_01 has no dollars");

  ::common::User& user = assets.User();
  // Comes before the limit is worked out, so that a new day starts with its full allowance.
  MarkActive(site.clock, user);
  ::common::BattleDollar& counted = *user.mutable_battledollar();
  // The count can exceed a limit that has become smaller, and then nothing is left.
  const int64_t leftToday = std::max<int64_t>(0, assets.License().dailybattledollerlimit() - counted.dailydollar());
  // The limit is for the sum: 700 won and a bonus of 200 with 500 left give 500. The result still
  // shows the 700 and the 200 in full.
  const int64_t total = std::min(earned.won + earned.bonus, leftToday);
  auto& vaults = *result.mutable_rewardvault();
  vaults.set_beforedollar(counted.vaultdollar());
  vaults.set_adddollar(total);
  // With 900 saved, 2500 added and 1000 for a vault, three vaults are filled and 400 stay.
  const int64_t saved = counted.vaultdollar() + total;
  for (int64_t left = saved / dollarsForAVault; left > 0; --left) {
    const int vaultId = earned.vaultId > 0 ? earned.vaultId : DrawVault(site);
    // A vault without a slot is only reported. The dollars that filled it are used up all the
    // same.
    if (assets.FreeVaultSlots() == 0) {
      vaults.add_overflowvaultid(vaultId);
    } else {
      vaults.add_vaultid(assets.GiveVault(vaultId).vaultid());
    }
  }
  counted.set_vaultdollar(saved % dollarsForAVault);
  counted.set_dailydollar(counted.dailydollar() + total);
  // The player gets the dollars in full, as filling vaults only counts them.
  assets.GiveDollars(total);

  auto& dollars = *result.mutable_rewarddollar();
  dollars.set_winningdoller(earned.won);
  dollars.set_rankeddollar(earned.bonus);
  dollars.set_availabledollar(leftToday);
  dollars.set_totaldollar(total);
  dollars.set_dollaroverrite(user.dollar());
  *dollars.mutable_battledollar() = counted;
}

::Home::GetBattleResult::Res BookScore(Context& context, const ::Battle::PlayerScore& score, bool isRanked) {
  const Site& site = context.site;
  ::Home::GetBattleResult::Res result;
  Assets assets(context.store, site, score.userid());
  ::common::User& user = assets.User();
  // What a bot has done in a player's place earns the player nothing.
  const bool hasStayed = score.status() == ::Battle::PlayerScore::SUCCESS;
  const int place = hasStayed ? score.rank() : 0;
  ::common::BattleRank& held = *user.mutable_battlerank();
  // A copy, taken before the points change. It also sets the place bonus of matches that aren't
  // ranked.
  const ::BattleRank::Item before = RankAt(site, held.point());
  if (isRanked) {
    *result.mutable_rankbattleresult()->mutable_battlerankbefore() = held;
    // A loss stops at 0: 5 points less 20 leave 0.
    held.set_point(std::max(0, held.point() + PointsFor(before, place)));
    held.set_rankid(RankAt(site, held.point()).id());
    // Takes a higher id for a better rank.
    held.set_bestrankid(std::max(held.bestrankid(), held.rankid()));
    user.mutable_profile()->set_battlerankid(held.rankid());
    *result.mutable_rankbattleresult()->mutable_battlerankoverrite() = held;
  }

  const auto tuning = Tuning(site, "BATTLE_REWARD_01");
  const int placesAbove = PlacesAboveTheLine(before, place);
  // RewardLevels needs both ends of the step to find the levels in between.
  const int expBefore = user.exp();
  if (hasStayed) user.set_exp(user.exp() + int(tuning.param02()) + int(tuning.param03()) * placesAbove);
  result.set_accountexp(user.exp());
  RewardLevels(context, assets, expBefore, result);
  const int64_t won = hasStayed ? std::clamp<int64_t>(score.dollar(), 0, MostDollarsInABattle) : 0;
  const int bonusFactor = assets.IsVip() ? 2 : 1;  // the receipt says so
  const int64_t bonus = int64_t(tuning.param01()) * placesAbove * bonusFactor;
  BookDollars(assets, site, {.won = won, .bonus = bonus}, result);
  assets.Save();
  // This works from the context and not from the assets above, so it waits until they are saved.
  if (hasStayed) CountMatch(context, score);
  return result;
}

}  // namespace Qel::Serving
