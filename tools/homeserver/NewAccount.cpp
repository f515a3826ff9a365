#include "tools/homeserver/NewAccount.h"

#include <algorithm>

#include <fmt/format.h>

#include "proto/battle_host.pb.h"
#include "proto/tables/BattleChat.pb.h"
#include "proto/tables/BattleEmotion.pb.h"
#include "proto/tables/BattleRank.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

constexpr int64_t FirstDollars = 10'000;
constexpr int FirstCredits = 100;
constexpr size_t InquiryCodeLength = 10;
constexpr size_t MagazineSlots = 4;
constexpr int GreetingType = 0;
constexpr int PhraseSlots = 4;
constexpr int EmotionSlots = 2;

void GiveRank(const Context& context, ::common::User& user) {
  const int rankId = std::ranges::min(Rows<::BattleRank::Store>(context.site), {}, &::BattleRank::Item::uppoint).id();
  user.mutable_profile()->set_battlerankid(rankId);
  user.mutable_battlerank()->set_rankid(rankId);
  user.mutable_battlerank()->set_bestrankid(rankId);
}

void MakeMainGang(Assets& assets, int gangId) {
  if (!assets.FindGang(gangId)) assets.GiveGang(gangId);
  assets.SetMainGang(gangId);
}

std::vector<int> DefaultMagazine(const Site& site) {
  const auto row = Tuning(site, "DEFAULT_MAGAZINE");
  return {int(row.param01()), int(row.param02()), int(row.param03()), int(row.param04())};
}

// Gives the cards that the account lacks, and loads them all.
void LoadMainMagazine(Assets& assets, std::span<const int> cardIds) {
  const int index = assets.User().mainmagazineidx();
  auto& magazines = *assets.Magazines().mutable_magazine();
  auto main = std::ranges::find(magazines, index, &::common::Magazine::idx);
  ::common::Magazine& magazine = main == magazines.end() ? *magazines.Add() : *main;
  magazine.set_idx(index);
  magazine.clear_loadedbullet();
  for (const int id : cardIds) {
    if (!assets.OwnsCard(id)) assets.GiveCard(id, 1);
    auto& loaded = *magazine.add_loadedbullet();
    loaded.set_position(magazine.loadedbullet_size() - 1);
    loaded.set_bulletid(id);
  }
}

template <class Table>
void NeedRow(const Site& site, int id, std::string_view what) {
  if (!FindRow<Table>(site, id)) throw std::invalid_argument(fmt::format("there is no {} {}", what, id));
}

void GiveChatPalette(Context& context, int64_t userId) {
  ::Home::GetBattleChat::Res palette;
  const auto fill = [&](int index, ::common::BattleChat::Type type, int id) {
    auto& slot = *palette.add_battlechat();
    slot.set_index(index);
    slot.set_type(type);
    slot.set_id(id);
  };
  int index = 0;
  for (const auto& phrase : Rows<::BattleChat::Store>(context.site)) {
    if (phrase.type() == GreetingType && index < PhraseSlots) fill(index++, ::common::BattleChat::MESSAGE, phrase.id());
  }
  index = PhraseSlots;
  for (const auto& emotion : Rows<::BattleEmotion::Store>(context.site)) {
    if (index < PhraseSlots + EmotionSlots) fill(index++, ::common::BattleChat::EMOTION, emotion.type());
  }
  context.store.Save(userId, palette);
}

}  // namespace

int64_t OpenAccount(Context& context, const std::string& name, int iconId) {
  const int64_t userId = context.store.AddAccount();
  Assets assets(context.store, context.site, userId);
  ::common::User& user = assets.User();
  user.mutable_profile()->set_userid(userId);
  user.mutable_profile()->set_name(name);
  user.mutable_profile()->set_icon(iconId);
  user.set_inquirycode(NewSecret().substr(0, InquiryCodeLength));
  user.set_dollar(FirstDollars);
  user.mutable_credit()->set_free(FirstCredits);
  user.mutable_battledollar();
  GiveRank(context, user);
  MakeMainGang(assets, Rows<::GangData::Store>(context.site).front().id());
  LoadMainMagazine(assets, DefaultMagazine(context.site));
  GiveChatPalette(context, userId);
  assets.Save();
  return userId;
}

void GiveSecondGang(const Site& site, Assets& assets) {
  if (std::ranges::count_if(assets.Gangs().gangster(), [](const auto& gang) { return gang.count() > 0; }) > 1) return;
  const auto row = Tuning(site, "SECOND_GANG");
  const int choices[] = {int(row.param01()), int(row.param02()), int(row.param03())};
  assets.GiveGang(choices[assets.User().profile().userid() % std::size(choices)]);
}

int EquipAccounts(Store& store, const Site& site, int gangId, std::span<const int> bulletIds) {
  if (bulletIds.size() > MagazineSlots) throw std::invalid_argument("a magazine holds four cards");
  NeedRow<::GangData::Store>(site, gangId, "gang");
  for (const int id : bulletIds) NeedRow<::BulletData::Store>(site, id, "card");

  ::Battle::Equipment equipment;
  equipment.set_gangid(gangId);
  equipment.mutable_bulletid()->Add(bulletIds.begin(), bulletIds.end());
  const std::vector<int64_t> accounts = store.Accounts();
  store.Transact([&] {
    for (const int64_t userId : accounts) store.Save(userId, equipment);
  });
  return static_cast<int>(accounts.size());
}

void WearEquipment(Store& store, Assets& assets) {
  const int64_t userId = assets.User().profile().userid();
  const auto equipment = store.Load<::Battle::Equipment>(userId);
  if (equipment.gangid() == 0) return;
  MakeMainGang(assets, equipment.gangid());
  if (equipment.bulletid_size() > 0)
    LoadMainMagazine(assets, std::vector<int>(equipment.bulletid().begin(), equipment.bulletid().end()));
  store.Save(userId, ::Battle::Equipment());
}

}  // namespace Qel::Serving
