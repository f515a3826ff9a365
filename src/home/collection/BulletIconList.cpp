/*
 * Builds the rows of the card collection: it picks the cards that may be seen and pass the filter,
 * sorts them into groups, and cuts each group into rows under a heading. The group is the key of a
 * sorted map, so the order of the keys is the order on screen. The rows are plain models made in
 * one go. A row widget looks up the cards by id when it is shown.
 */
#include "home/collection/BulletIconList.h"

#include <map>

#include "battle/hud/deck/BulletIcon.h"
#include "core/game/Card.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserData.h"
#include "proto/common.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/BulletData.pb.h"

namespace Qel {
namespace {

const Registered<BulletIconRow, BulletIconList> registered;

constexpr size_t IconsInRow = 5;
constexpr int32_t StartingRank = 101;

// The numbers of the master data's implementtype are cast to this, so the order must stay as it
// is.
enum class BulletImplement { Normal, Collabo, Event, Season };

// The groups stand in this order. Those of a rank are sorted by it.
enum class GroupKind { Available, Rank, Collabo, Season, Event, Other };
using Group = std::pair<GroupKind, int32_t>;

bool IsOwned(int32_t bulletId) {
  const auto owned = UserData::I()->Bullet->Get(bulletId);
  // An entry with a count of 0 doesn't count as owned.
  return owned && owned->count() > 0;
}

bool Passes(const ::BulletData::Item& bullet, const BulletMenuSaveData::Filter& filter) {
  const int32_t param = filter.paramType;
  // A 0 in the filter lets everything through. A card passes by either of its two values, so one
  // whose second value has the wanted type is found too.
  return (param == 0 || bullet.mainparamtype() == param || bullet.subparamtype() == param) &&
         (filter.category == 0 || bullet.category() == filter.category);
}

bool IsListed(const ::BulletData::Item& bullet) {
  constexpr int Always = 0, OnceOwned = 2;
  // Display types other than these two keep a card hidden, even if it is owned.
  const bool isShown = bullet.displaytype() == Always || (bullet.displaytype() == OnceOwned && IsOwned(bullet.id()));
  return isShown && ServerDateTime::I()->HasReached(bullet.releasedate());
}

Group GroupOf(const ::BulletData::Item& bullet, bool isFiltered) {
  const auto implement = static_cast<BulletImplement>(bullet.implementtype());
  const bool isFirst = implement == BulletImplement::Normal && bullet.unlockrank() == StartingRank;
  // The first group changes its meaning. Without a filter it holds the normal cards of the
  // starting rank, owned or not. With a filter it holds the owned cards of whatever kind, and
  // those not owned follow in the groups below.
  if (isFiltered ? IsOwned(bullet.id()) : isFirst) return {GroupKind::Available, 0};
  switch (implement) {
    case BulletImplement::Normal: return {GroupKind::Rank, bullet.unlockrank()};
    case BulletImplement::Collabo: return {GroupKind::Collabo, 0};
    case BulletImplement::Event: return {GroupKind::Event, 0};
    case BulletImplement::Season: return {GroupKind::Season, 0};
  }
  // Reached if the master data holds a number that the enum doesn't have, as the cast above
  // doesn't check it.
  return {GroupKind::Other, 0};
}

std::string HeadingOf(Group group) {
  // Indexed by GroupKind, so both must keep the same order. A new kind without a text makes at()
  // throw.
  constexpr std::array texts = {
      TextUIBullet::BULLET_SELECT_BULLET_UNLOCK_LABEL_BASE,    TextUIBullet::BULLET_SELECT_BULLET_UNLOCK_LABEL_RANK,
      TextUIBullet::BULLET_SELECT_BULLET_UNLOCK_LABEL_COLLABO, TextUIBullet::BULLET_SELECT_BULLET_UNLOCK_LABEL_SEASON,
      TextUIBullet::BULLET_SELECT_BULLET_UNLOCK_LABEL_EVENT,   TextUIBullet::BULLET_SELECT_BULLET_UNLOCK_LABEL_OTHER};
  const std::string text = TextOf(texts.at(size_t(group.first)));
  const auto* rank = group.first == GroupKind::Rank ? BattleRankCatalog::I()->FindById(group.second) : nullptr;
  // A rank that has no row in the catalog gets the general heading without a title.
  return rank ? fmt::format("{}: {}", text, BattleRankExt::Title(*rank)) : text;
}

}  // namespace

void BulletIconRow::Fields(FieldVisitor& f) {
  f("icons", icons);
  f("heading", heading);
}

void BulletIconRow::Show(const BulletIconRowModel& row) const {
  if (heading) heading->SetText(row.heading);
  for (size_t i = 0; i < icons.size(); ++i) {
    // A slot stays empty if the row has fewer cards, or if the catalog doesn't know the id. It is
    // switched off then, so nothing is left of a row shown there before.
    const auto* bullet = i < row.bulletList.size() ? BulletDataCatalog::I()->FindById(row.bulletList[i].id) : nullptr;
    icons[i]->object->SetActive(bullet != nullptr);
    if (bullet) icons[i]->Setup(*bullet, UserData::I()->Bullet->Get(bullet->id()).get(), row.bulletList[i].isNew);
  }
}

void BulletIconList::ShowCollection(const BulletMenuSaveData& saved) {
  const BulletMenuSaveData::Filter& filter = saved.filtering;
  // A group comes into being with its first card, so a heading never stands above nothing.
  std::map<Group, std::vector<const ::BulletData::Item*>> groups;
  for (const ::BulletData::Item* bullet : BulletDataCatalog::I()->List()) {
    if (IsListed(*bullet) && Passes(*bullet, filter)) groups[GroupOf(*bullet, filter.IsSet())].push_back(bullet);
  }
  std::vector<BulletIconRowModel> rows;
  for (auto& [group, bullets] : groups) {
    // Cards with equal display numbers keep the order of the catalog.
    std::ranges::stable_sort(bullets, {}, &::BulletData::Item::display);
    // The heading gets a row model of its own, without cards.
    rows.push_back({.heading = HeadingOf(group)});
    for (size_t i = 0; i < bullets.size(); ++i) {
      // This is also true for the first card, so icons never land in the heading's row. A group of
      // 12 cards gives the heading and then rows of 5, 5 and 2.
      if (i % IconsInRow == 0) rows.emplace_back();
      const int32_t id = bullets[i]->id();
      const bool isSeen = std::ranges::find(saved.displayedBulletIdList, id) != saved.displayedBulletIdList.end();
      // A card is new if it is owned and its id isn't yet in the saved list. One not owned is
      // never marked.
      rows.back().bulletList.push_back({id, IsOwned(id) && !isSeen});
    }
  }
  SetRows(std::move(rows));
}

}  // namespace Qel
