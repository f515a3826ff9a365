#include "tools/homeserver/NewAccount.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

#include "proto/battle_host.pb.h"
#include "proto/home.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

constexpr int64_t FirstDollars = 10'000;
constexpr int FirstCredits = 100;
constexpr size_t InquiryCodeLength = 10;
constexpr int PartKinds = 8;
constexpr size_t MagazineSlots = 4;
constexpr int GreetingType = 0;
constexpr int PhraseSlots = 4;
constexpr int EmotionSlots = 2;

void GiveRank(const Call& call, ::common::User& user) {
  const int rankId = std::ranges::min(Rows<::BattleRank::Store>(call.site), {}, &::BattleRank::Item::uppoint).id();
  user.mutable_profile()->set_battlerankid(rankId);
  user.mutable_battlerank()->set_rankid(rankId);
  user.mutable_battlerank()->set_bestrankid(rankId);
}

// The gang comes in its default costume. The account keeps the gangs that it has.
void GiveMainGang(Store& store, const Site& site, ::common::User& user, const ::GangData::Item& row) {
  auto gangs = store.Load<::Home::GetGang::Res>(user.profile().userid());
  const auto isIt = [&](const auto& gang) { return gang.gangid() == row.id(); };
  if (std::ranges::none_of(gangs.gangster(), isIt)) {
    auto& gang = *gangs.add_gangster();
    gang.set_gangid(row.id());
    gang.set_count(1);
    auto& costume = *gang.add_costume();
    costume.mutable_partsid()->Resize(PartKinds, 0);
    for (const auto& part : Rows<::GangPartsData::Store>(site)) {
      const bool isDefault = part.variation() == row.defaultvariation() && part.color() == row.defaultcolor();
      if (part.gangid() != row.id() || !isDefault || part.type() < 0 || part.type() >= PartKinds) continue;
      costume.set_partsid(part.type(), part.id());
      auto& held = *gang.add_parts();
      held.set_partid(part.id());
      held.set_count(1);
    }
    store.Save(user.profile().userid(), gangs);
  }

  user.mutable_profile()->set_gangid(row.id());
  user.mutable_maincaractor()->set_id(row.id());
  *user.mutable_maincaractor()->mutable_costume() = std::ranges::find_if(gangs.gangster(), isIt)->costume(0);
}

std::vector<int> DefaultMagazine(const Site& site) {
  const auto tuning = Rows<::ParamAll::Store>(site);
  const auto row = std::ranges::find(tuning, "DEFAULT_MAGAZINE", &::ParamAll::Item::name);
  if (row == tuning.end()) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, "the master data has no DEFAULT_MAGAZINE");
  std::vector<int> ids;
  for (const float id : {row->param01(), row->param02(), row->param03(), row->param04()}) {
    ids.push_back(static_cast<int>(std::lround(id)));
  }
  return ids;
}

// The account keeps the cards that it has.
void GiveMagazine(Store& store, const Site& site, ::common::User& user, std::span<const int> bulletIds) {
  auto bullets = store.Load<::Home::GetBullet::Res>(user.profile().userid());
  ::Home::GetMagazine::Res magazines;
  auto& magazine = *magazines.add_magazine();
  user.clear_mainbullet();
  for (const int id : bulletIds) {
    if (std::ranges::none_of(bullets.bullet(), [id](const auto& bullet) { return bullet.bulletid() == id; })) {
      auto& owned = *bullets.add_bullet();
      owned.set_bulletid(id);
      owned.set_count(1);
      owned.set_acquisitiondate(site.clock.UnixTime());
    }
    auto& loaded = *magazine.add_loadedbullet();
    loaded.set_position(user.mainbullet_size());
    loaded.set_bulletid(id);
    auto& carried = *user.add_mainbullet();
    carried.set_bulletid(id);
    carried.set_count(1);
  }
  store.Save(user.profile().userid(), bullets);
  store.Save(user.profile().userid(), magazines);
}

template <class Table>
auto RowWithId(const Site& site, int id, std::string_view what) {
  for (const auto& row : Rows<Table>(site)) {
    if (row.id() == id) return row;
  }
  throw std::invalid_argument(fmt::format("there is no {} {}", what, id));
}

void GiveChatPalette(Call& call, int64_t userId) {
  ::Home::GetBattleChat::Res palette;
  const auto fill = [&](int index, ::common::BattleChat::Type type, int id) {
    auto& slot = *palette.add_battlechat();
    slot.set_index(index);
    slot.set_type(type);
    slot.set_id(id);
  };
  int index = 0;
  for (const auto& phrase : Rows<::BattleChat::Store>(call.site)) {
    if (phrase.type() == GreetingType && index < PhraseSlots) fill(index++, ::common::BattleChat::MESSAGE, phrase.id());
  }
  index = PhraseSlots;
  for (const auto& emotion : Rows<::BattleEmotion::Store>(call.site)) {
    if (index < PhraseSlots + EmotionSlots) fill(index++, ::common::BattleChat::EMOTION, emotion.type());
  }
  call.store.Save(userId, palette);
}

}  // namespace

int64_t OpenAccount(Call& call, const std::string& name, int iconId) {
  const int64_t userId = call.store.AddAccount();
  ::common::User user;
  user.mutable_profile()->set_userid(userId);
  user.mutable_profile()->set_name(name);
  user.mutable_profile()->set_icon(iconId);
  user.set_inquirycode(NewSecret().substr(0, InquiryCodeLength));
  user.set_dollar(FirstDollars);
  user.mutable_credit()->set_free(FirstCredits);
  user.mutable_battledollar();
  GiveRank(call, user);
  GiveMainGang(call.store, call.site, user, Rows<::GangData::Store>(call.site).front());
  GiveMagazine(call.store, call.site, user, DefaultMagazine(call.site));
  GiveChatPalette(call, userId);
  call.store.Save(userId, user);
  return userId;
}

int EquipAccounts(Store& store, const Site& site, int gangId, std::span<const int> bulletIds) {
  if (bulletIds.size() > MagazineSlots) throw std::invalid_argument("a magazine holds four cards");
  RowWithId<::GangData::Store>(site, gangId, "gang");
  for (const int id : bulletIds) RowWithId<::BulletData::Store>(site, id, "card");

  ::Battle::Equipment equipment;
  equipment.set_gangid(gangId);
  equipment.mutable_bulletid()->Add(bulletIds.begin(), bulletIds.end());
  const std::vector<int64_t> accounts = store.Accounts();
  store.Transact([&] {
    for (const int64_t userId : accounts) store.Save(userId, equipment);
  });
  return static_cast<int>(accounts.size());
}

void WearEquipment(Store& store, const Site& site, ::common::User& user) {
  const int64_t userId = user.profile().userid();
  const auto equipment = store.Load<::Battle::Equipment>(userId);
  if (equipment.gangid() == 0) return;
  GiveMainGang(store, site, user, RowWithId<::GangData::Store>(site, equipment.gangid(), "gang"));
  if (equipment.bulletid_size() > 0)
    GiveMagazine(store, site, user, std::vector<int>(equipment.bulletid().begin(), equipment.bulletid().end()));
  store.Save(userId, ::Battle::Equipment());
}

}  // namespace Qel::Serving
