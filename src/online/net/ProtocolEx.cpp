/*
 * Converts the home server's records to the game's types or to other records, and answers small
 * questions about them. The functions keep no state of their own. Those that resolve parts and
 * bullets look up rows in the master data, so its catalogues must be loaded before they are
 * called.
 */
#include "online/net/ProtocolEx.h"

#include <algorithm>

#include "online/masterdata/catalogs/BulletCatalogs.h"
#include "online/masterdata/catalogs/GangCatalogs.h"
#include "online/net/AbsentRecord.h"
#include "proto/common.pb.h"
#include "proto/home_push.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "proto/tables/GangPartsData.pb.h"

namespace Qel::ProtocolEx {

::enm::AppType GetAppType() { return ::enm::GOOGLE; }

int32_t Total(const ::common::Credit& credit) {
  // The sum is made in 64 bits, because two valid 32-bit amounts can exceed the range:
  // 2,000,000,000 + 500,000,000 gives 2,147,483,647 instead of wrapping round to a negative
  // number.
  return static_cast<int32_t>(std::clamp<int64_t>(int64_t{credit.charged()} + credit.free(), INT32_MIN, INT32_MAX));
}

Vec2 ToVector2(const ::common::HomeVector2& vector) { return {vector.x(), vector.y()}; }

bool IsOfCommunity(const ::Notification_Remote& notification) {
  switch (notification.type()) {
    case ::Notification::Remote::TWEET_NEW:
    case ::Notification::Remote::TWEET_REPLY:
    case ::Notification::Remote::TEAM_INVITATION: return true;
    default: return false;
  }
}

Game::Character ToBattle(const ::common::Character& character) {
  Game::Character look{.characterId = static_cast<Game::CharacterId>(character.id())};
  // Both lists get a 0 for each kind of part, so a kind that the costume doesn't mention stays 0.
  // The at() below throws for a type outside the lists.
  look.partsIds.assign(Game::PartsKindCount, 0);
  look.colorIds.assign(Game::PartsKindCount, 0);
  for (const int64_t id : QEL_NEED(character, costume).partsid()) {
    // An id of 0 is an empty place and is skipped without a lookup.
    const auto* part = id == 0 ? nullptr : GangPartsDataCatalog::I()->FindById(id);
    if (!part) continue;
    look.partsIds.at(part->type()) = part->variation();
    look.colorIds.at(part->type()) = part->color();
  }
  return look;
}

::common::Character ToCharacter(const ::common::Gangster& gangster) {
  // Must come before the costume is read, because protobuf's own accessor doesn't reliably check
  // the index.
  CheckIndex("costumeIndex", gangster.costumeindex(), gangster.costume_size());
  ::common::Character character;
  character.set_id(gangster.gangid());
  *character.mutable_costume() = gangster.costume(gangster.costumeindex());
  return character;
}

bool ModelEquals(const ::common::Character& self, const ::common::Character* other) {
  if (!other || self.id() != other->id()) return false;
  // The two sides differ: a missing costume in `self` throws, while one in `other` only makes them
  // unequal.
  const ::common::Costume& costume = QEL_NEED(self, costume);
  // The parts are compared in their order, so the same ids in another order count as a different
  // look.
  return other->has_costume() && costume.index() == other->costume().index() &&
         std::ranges::equal(costume.partsid(), other->costume().partsid());
}

BulletLevel GetBulletLevel(const ::common::BattleBullet& bullet) {
  BulletLevel reached;
  const auto* card = BulletDataCatalog::I()->FindById(bullet.bulletid());
  // Without the card its rarity is unknown, and both lookups below need it; the defaults, level 1
  // and no limit break, are returned.
  if (!card) return reached;
  if (const auto* row = BulletExpCatalog::I()->GetByExp(card->rarity(), bullet.exp())) reached.level = row->level();
  if (const auto* row = BulletLimitBreakCatalog::I()->GetByBulletNum(card->rarity(), bullet.count())) {
    reached.limitBreakCount = row->level();
  }
  return reached;
}

::common::BattleBullet ToBattle(const ::common::Bullet& owned) {
  ::common::BattleBullet bullet;
  bullet.set_bulletid(owned.bulletid());
  bullet.set_exp(owned.exp());
  bullet.set_count(owned.count());
  return bullet;
}

std::vector<int32_t> GetBulletIds(const ::common::Magazine& magazine) {
  std::vector loaded(magazine.loadedbullet().begin(), magazine.loadedbullet().end());
  // Sorts a copy, so the record keeps its order. Positions 3, 1, 2 with the bullets 30, 10, 20
  // give 10, 20, 30; equal positions stay in the record's order.
  std::ranges::stable_sort(loaded, {}, &::common::Magazine::LoadedBullet::position);
  std::vector<int32_t> ids;
  for (const auto& bullet : loaded) ids.push_back(bullet.bulletid());
  return ids;
}

}  // namespace Qel::ProtocolEx
