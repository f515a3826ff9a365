/*
 * Makes up the list of participants for a match of bots. DrawBotRoster shuffles the gangs that
 * have an outfit, then goes round them until 50 players are listed, and DescribeBot fills in each
 * one. A gang moves on to its next outfit with each round.
 */
#include "battle/rules/team/BotRoster.h"

#include "battle/status/Card.h"
#include "core/helpers/Collections.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "proto/common.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"

namespace Qel::Battle {

namespace {

// An outfit's parts, by kind.
using Outfit = std::array<int64_t, Game::PartsKindCount>;

// One for each top, with the parts that belong to it, and otherwise the default ones.
std::vector<Outfit> ListOutfits(const ::GangData::Item& gang) {
  constexpr auto Top = static_cast<size_t>(Game::PartsKind::Top);
  std::vector<Outfit> outfits;
  for (const ::GangPartsData::Item* top : GangPartsDataCatalog::I()->FindByGang(gang.id())) {
    if (top->type() != Top) continue;
    // Starts from the default parts, so a kind that the variation lacks keeps its default one.
    Outfit& outfit = outfits.emplace_back(GangDataExt::DefaultPartsIds(gang));
    for (const auto* part : GangPartsDataCatalog::I()->GetByVariation(gang.id(), top->variation(), top->color()))
      outfit[part->type()] = part->id();
  }
  return outfits;
}

void DescribeBot(::common::BattleInitInfo::Player& bot, const ::GangData::Item& gang, const Outfit& outfit) {
  // Called only for its effect: it marks the field as present, though nothing is set in it.
  bot.mutable_botdata();
  bot.mutable_profile()->set_icon(1);
  bot.mutable_gang()->set_id(gang.id());
  bot.mutable_gang()->mutable_costume()->mutable_partsid()->Assign(outfit.begin(), outfit.end());

  const auto catalog = BulletDataCatalog::I()->List();
  // A copy, so that the shuffle leaves the catalog's own order alone. Cutting the shuffled list
  // takes each entry at most once, and gives fewer than SlotCount cards if the catalog is short.
  std::vector cards(catalog.begin(), catalog.end());
  Shuffle(cards);
  cards.resize(std::min<size_t>(cards.size(), Card::SlotCount));
  for (const auto* card : cards) bot.add_bullet()->set_bulletid(card->id());

  const ::BattleRank::Item& rank = BattleRankCatalog::I()->GetInitialRank();
  bot.mutable_battlerank()->set_rankid(rank.id());
  bot.mutable_battlerank()->set_bestrankid(rank.id());
}

}  // namespace

std::shared_ptr<const ::common::BattleInitInfo> DrawBotRoster() {
  constexpr int MostPlayers = 50;
  const auto catalog = GangDataCatalog::I()->List();
  std::vector gangs(catalog.begin(), catalog.end());
  // A new gang may be listed before its parts.
  std::erase_if(gangs, [](const ::GangData::Item* gang) { return ListOutfits(*gang).empty(); });
  Shuffle(gangs);
  const auto roster = std::make_shared<::common::BattleInitInfo>();
  if (gangs.empty()) return roster;
  for (size_t i = 0; i < MostPlayers; ++i) {
    const ::GangData::Item& gang = *gangs[i % gangs.size()];
    const std::vector<Outfit> outfits = ListOutfits(gang);
    // Counted from 0, with 20 gangs, player 45 is gang 5 in round 2, so it wears outfit 2, or
    // outfit 0 if the gang has only two.
    DescribeBot(*roster->add_player(), gang, outfits.at(i / gangs.size() % outfits.size()));
  }
  return roster;
}

}  // namespace Qel::Battle
