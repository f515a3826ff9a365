/*
 * Builds a new player's account from the master data and stores it. OpenAccount first has the
 * store make the user id, then fills an Assets object in memory step by step, and a single Save at
 * its end writes it. The chat palette is a record of its own and is stored apart from that. The
 * rank and gang tables must have rows, as the first steps take one without checking.
 */
#include "tools/homeserver/NewAccount.h"

#include <algorithm>

#include <fmt/format.h>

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
constexpr int PhraseSlotTypes[] = {0, 0, 1, 1};  // of the phrases that each slot of the client's settings lists
constexpr int EmotionSlots = 2;

void GiveRank(const Context& context, ::common::User& user) {
  // The lowest rank is the one with the smallest `uppoint`, wherever it stands in the table. The
  // table must not be empty, since min needs at least one element.
  const int rankId = std::ranges::min(Rows<::BattleRank::Store>(context.site), {}, &::BattleRank::Item::uppoint).id();
  user.mutable_profile()->set_battlerankid(rankId);
  user.mutable_battlerank()->set_rankid(rankId);
  user.mutable_battlerank()->set_bestrankid(rankId);
}

std::vector<int> DefaultMagazine(const Site& site) {
  // The four parameters of this tuning row are card ids, in the order of the magazine's positions.
  const auto row = Tuning(site, "DEFAULT_MAGAZINE");
  return {int(row.param01()), int(row.param02()), int(row.param03()), int(row.param04())};
}

void FillMagazine(Assets& assets, std::span<const int> cardIds) {
  ::common::Magazine& magazine = *assets.Magazines().add_magazine();
  for (const int id : cardIds) {
    // Gives the card as well as loading it, so the magazine holds only cards that the player has.
    assets.GiveCard(id, 1);
    auto& loaded = *magazine.add_loadedbullet();
    // The new entry is already counted in the size, so the positions run from 0: the first card
    // gets 1 - 1 = 0.
    loaded.set_position(magazine.loadedbullet_size() - 1);
    loaded.set_bulletid(id);
  }
}

void GiveChatPalette(Context& context, int64_t userId) {
  ::Home::GetBattleChat::Res palette;
  const auto fill = [&](int index, ::common::BattleChat::Type type, int id) {
    auto& slot = *palette.add_battlechat();
    slot.set_index(index);
    slot.set_type(type);
    slot.set_id(id);
  };
  constexpr int PhraseSlots = std::size(PhraseSlotTypes);
  auto phrases = Rows<::BattleChat::Store>(context.site);
  for (int index = 0; index < PhraseSlots; ++index) {
    const auto phrase = std::ranges::find(phrases, PhraseSlotTypes[index], &::BattleChat::Item::type);
    // A slot without a phrase of its type stays empty, and the later ones keep their indexes.
    if (phrase == phrases.end()) continue;
    fill(index, ::common::BattleChat::MESSAGE, phrase->id());
    // Taken out so that the next slot of the same type gets another phrase: slots 0 and 1 get the
    // first two of type 0, slots 2 and 3 the first two of type 1.
    phrases.erase(phrase);
  }
  int index = PhraseSlots;
  for (const auto& emotion : Rows<::BattleEmotion::Store>(context.site)) {
    // Emotions take indexes 4 and 5, and further rows are passed over. They are known by their
    // type and not by an id, as SetBattleChat also expects.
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
  // Only creates the empty message, so that the field is present in the stored user.
  user.mutable_battledollar();
  GiveRank(context, user);
  const int firstGang = Rows<::GangData::Store>(context.site).front().id();
  assets.GiveGang(firstGang);
  assets.SetMainGang(firstGang);
  FillMagazine(assets, DefaultMagazine(context.site));
  GiveChatPalette(context, userId);
  assets.Save();
  return userId;
}

}  // namespace Qel::Serving
