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

namespace Qel::Battle {

namespace {

// Mikado's balls, Marvelous Hot's fire, Nemo's gate and Emma's coils stay, and hurt whoever walks into them later.
bool LeavesNoHazards(const ::GangData::Item* gang) {
  constexpr std::array HazardousGangIds{4, 9, 10, 11};
  return std::ranges::count(HazardousGangIds, gang->id()) == 0;
}

void DescribeBot(::common::BattleInitInfo::Player& bot, const ::GangData::Item& gang) {
  bot.mutable_botdata();
  bot.mutable_profile()->set_icon(1);
  bot.mutable_gang()->set_id(gang.id());
  ::common::Costume& costume = *bot.mutable_gang()->mutable_costume();
  for (const int64_t partId : GangDataExt::DefaultPartsIds(gang)) costume.add_partsid(partId);

  const auto catalog = BulletDataCatalog::I()->List();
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
  Shuffle(gangs);
  std::ranges::stable_partition(gangs, LeavesNoHazards);
  const auto roster = std::make_shared<::common::BattleInitInfo>();
  if (gangs.empty()) return roster;
  for (size_t i = 0; i < MostPlayers; ++i) DescribeBot(*roster->add_player(), *gangs[i % gangs.size()]);
  return roster;
}

}  // namespace Qel::Battle
