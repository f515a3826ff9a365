#include "tools/homeserver/NewAccount.h"

#include <algorithm>
#include <cmath>

#include "proto/home.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/TableFile.h"

namespace Qel::Serving {
namespace {

constexpr int64_t FirstDollars = 10'000;
constexpr int FirstCredits = 100;
constexpr size_t InquiryCodeLength = 10;
constexpr int PartKinds = 8;
constexpr int GreetingType = 0;
constexpr int PhraseSlots = 4;
constexpr int EmotionSlots = 2;

// Never empty.
template <class Table>
auto Rows(const Call& call) {
  const std::string& name = Table::descriptor()->file()->package();
  const auto table = ReadTableFile(call.site.masterData, name);
  const auto& rows = (table ? static_cast<const Table&>(*table) : Table::default_instance()).items();
  if (rows.empty()) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, "the master data has no " + name);
  return std::vector(rows.begin(), rows.end());
}

void GiveRank(const Call& call, ::common::User& user) {
  const int rankId = std::ranges::min(Rows<::BattleRank::Store>(call), {}, &::BattleRank::Item::uppoint).id();
  user.mutable_profile()->set_battlerankid(rankId);
  user.mutable_battlerank()->set_rankid(rankId);
  user.mutable_battlerank()->set_bestrankid(rankId);
}

void GiveGang(Call& call, ::common::User& user) {
  const ::GangData::Item first = Rows<::GangData::Store>(call).front();
  ::Home::GetGang::Res gangs;
  auto& gang = *gangs.add_gangster();
  gang.set_gangid(first.id());
  gang.set_count(1);
  auto& costume = *gang.add_costume();
  costume.mutable_partsid()->Resize(PartKinds, 0);
  for (const auto& part : Rows<::GangPartsData::Store>(call)) {
    const bool isDefault = part.variation() == first.defaultvariation() && part.color() == first.defaultcolor();
    if (part.gangid() != first.id() || !isDefault || part.type() < 0 || part.type() >= PartKinds) continue;
    costume.set_partsid(part.type(), part.id());
    auto& held = *gang.add_parts();
    held.set_partid(part.id());
    held.set_count(1);
  }
  call.store.Save(user.profile().userid(), gangs);

  user.mutable_profile()->set_gangid(first.id());
  user.mutable_maincaractor()->set_id(first.id());
  *user.mutable_maincaractor()->mutable_costume() = costume;
}

void GiveBullets(Call& call, ::common::User& user) {
  const auto tuning = Rows<::ParamAll::Store>(call);
  const auto row = std::ranges::find(tuning, "DEFAULT_MAGAZINE", &::ParamAll::Item::name);
  if (row == tuning.end()) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, "the master data has no DEFAULT_MAGAZINE");

  ::Home::GetBullet::Res bullets;
  ::Home::GetMagazine::Res magazines;
  auto& magazine = *magazines.add_magazine();
  for (const float id : {row->param01(), row->param02(), row->param03(), row->param04()}) {
    auto& owned = *bullets.add_bullet();
    owned.set_bulletid(static_cast<int>(std::lround(id)));
    owned.set_count(1);
    owned.set_acquisitiondate(UnixTime());
    auto& loaded = *magazine.add_loadedbullet();
    loaded.set_position(user.mainbullet_size());
    loaded.set_bulletid(owned.bulletid());
    auto& carried = *user.add_mainbullet();
    carried.set_bulletid(owned.bulletid());
    carried.set_count(owned.count());
  }
  call.store.Save(user.profile().userid(), bullets);
  call.store.Save(user.profile().userid(), magazines);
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
  for (const auto& phrase : Rows<::BattleChat::Store>(call)) {
    if (phrase.type() == GreetingType && index < PhraseSlots) fill(index++, ::common::BattleChat::MESSAGE, phrase.id());
  }
  index = PhraseSlots;
  for (const auto& emotion : Rows<::BattleEmotion::Store>(call)) {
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
  GiveGang(call, user);
  GiveBullets(call, user);
  GiveChatPalette(call, userId);
  call.store.Save(userId, user);
  return userId;
}

}  // namespace Qel::Serving
