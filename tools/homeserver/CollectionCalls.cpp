/*
 * Carries out the calls with which players list and change their gangs, costumes, cards, tickets
 * and magazines. A handler that changes something reads through an Assets, refuses bad input by
 * throwing, changes the records in memory and then calls Save. A refusal before Save thus stores
 * nothing, even if part of the request was already applied in memory. Teams and missions are
 * updated after Save, because until then the store lacks the change.
 */
#include <set>

#include "proto/tables/BulletData.pb.h"
#include "proto/tables/BulletExp.pb.h"
#include "proto/tables/BulletLimitBreak.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/Ticket.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Teams.h"

namespace Qel::Serving {
namespace {

// This counts the costumes of one gang. The slots within a costume are PartKinds, which happens to
// be the same number.
constexpr int MostCostumes = 8;
constexpr int MagazineSlots = 4;

[[noreturn]] void RefuseInput(const std::string& reason) { throw Refusal(::enm::ERROR_BAD_PARAMERTER, reason); }

void GetGang(Call& call, const ::Home::GetGang::Req&, ::Home::GetGang::Res& answer) {
  call.store.Load(call.session.userId, answer);
  // Only the answer is filtered. Nothing is saved here, so the stored gangs stay as they are.
  KeepKnown<::GangData::Store>(call.site, *answer.mutable_gangster(), &::common::Gangster::gangid);
}

void GetBullet(Call& call, const ::Home::GetBullet::Req&, ::Home::GetBullet::Res& answer) {
  call.store.Load(call.session.userId, answer);
  KeepKnown<::BulletData::Store>(call.site, *answer.mutable_bullet(), &::common::Bullet::bulletid);
}

void GetTicket(Call& call, const ::Home::GetTicket::Req&, ::Home::GetTicket::Res& answer) {
  call.store.Load(call.session.userId, answer);
  KeepKnown<::Ticket::Store>(call.site, *answer.mutable_ticket(), &::common::Ticket::id);
}

void SetMainGang(Call& call, const ::Home::SetMainGang::Req& request, ::Home::SetMainGang::Res&) {
  Assets assets(call.store, call.site, call.session.userId);
  // Assets::SetMainGang needs an owned gang, so this test has to come first. It also refuses a
  // gang of which the account has only parts.
  if (!assets.FindGang(request.gangid())) RefuseInput("the account lacks that gang");
  assets.SetMainGang(request.gangid());
  assets.Save();
  UpdateTeamMember(call, call.session.userId);
}

// Each part must be the gang's own, owned, and in the slot of its kind.
void CheckCostume(const std::vector<::GangPartsData::Item>& parts, const ::common::Gangster& gang,
                  const ::common::Costume& costume) {
  // The loop below reads all eight slots by index, so the size has to be right before it starts.
  if (costume.partsid_size() != PartKinds) RefuseInput("a costume has eight slots");
  for (int slot = 0; slot < PartKinds; ++slot) {
    const int64_t partId = costume.partsid(slot);
    // 0 stands for an empty slot, which needs no check.
    if (partId == 0) continue;
    const auto part = std::ranges::find(parts, partId, &::GangPartsData::Item::id);
    // The type of a part is the number of its slot: one of type 2 fits only into slot 2. The end
    // of the table is tested first, since `part` can't be read there.
    if (part == parts.end() || part->gangid() != gang.gangid() || part->type() != slot ||
        std::ranges::count(gang.parts(), partId, &::common::GangParts::partid) == 0) {
      RefuseInput(fmt::format("part {} can't be worn there", partId));
    }
  }
}

void SetCostume(Call& call, const ::Home::SetCostume::Req& request, ::Home::SetCostume::Res&) {
  Assets assets(call.store, call.site, call.session.userId);
  ::common::Gangster* gang = assets.FindGang(request.gangid());
  if (!gang) RefuseInput("the account lacks that gang");
  if (request.costume_size() > MostCostumes) RefuseInput("a gang has at most eight costumes");
  const auto parts = Rows<::GangPartsData::Store>(call.site);
  // With two costumes held, index 0 or 1 replaces one and 2 adds one. As each is applied at once,
  // the same request may then go on with 3.
  for (const auto& costume : request.costume()) {
    // A costume stands at the place that its index names, so new ones follow the last.
    if (costume.index() < 0 || costume.index() > gang->costume_size() || costume.index() >= MostCostumes)
      RefuseInput("a costume out of order");
    CheckCostume(parts, *gang, costume);
    (costume.index() == gang->costume_size() ? *gang->add_costume() : *gang->mutable_costume(costume.index())) =
        costume;
  }
  // This is tested after the loop, so that the request can choose a costume that it has just
  // added.
  if (request.costumeindex() < 0 || request.costumeindex() >= gang->costume_size()) RefuseInput("no such costume");
  gang->set_costumeindex(request.costumeindex());
  // The main gang is set again once its costume is chosen, so that SetMainGang works with the new
  // one.
  if (assets.User().maincaractor().id() == request.gangid()) assets.SetMainGang(request.gangid());
  assets.Save();
  UpdateTeamMember(call, call.session.userId);
}

int64_t ExpFor(const ::BulletExp::Item& row, int rarity) {
  const int64_t exp[] = {row.expn(), row.expr(), row.expsr(), row.expur()};
  // A rarity outside 0 to 3 takes the nearest column instead of reading past the array.
  return exp[std::clamp(rarity, 0, 3)];
}

// The highest level that so many copies of a card can reach.
int LevelCap(const Site& site, int rarity, int copies) {
  // The steps may come in any order. If steps that need 1, 3 and 5 copies allow levels 20, 30 and
  // 40, four copies reach 30. If no step fits, the cap stays 0.
  int cap = 0;
  for (const auto& step : Rows<::BulletLimitBreak::Store>(site)) {
    if (step.rarity() == rarity && step.requirednum() <= copies) cap = std::max(cap, step.maxbulletlevel());
  }
  return cap;
}

// A dollar buys a point of experience. A boost ends at a level.
void BoostBullet(Call& call, const ::Home::BoostBullet::Req& request, ::Home::BoostBullet::Res&) {
  Assets assets(call.store, call.site, call.session.userId);
  if (!assets.OwnsCard(request.bulletid())) RefuseInput("the account lacks that card");
  // The result of the search is used without a test, so OwnsCard has to be asked before.
  auto& card = *std::ranges::find(*assets.Cards().mutable_bullet(), request.bulletid(), &::common::Bullet::bulletid);
  // The client computed its request from these two numbers. If either differs, it would show
  // another result than the one stored here.
  if (request.fromexp() != card.exp() || request.currentdollar() != assets.User().dollar())
    throw Refusal(::enm::ERROR_DATA_MISMATCH, "the card or the dollars have changed");

  const int rarity = RowOf<::BulletData::Store>(call.site, card.bulletid()).rarity();
  const int cap = LevelCap(call.site, rarity, card.count());
  const auto levels = Rows<::BulletExp::Store>(call.site);
  // The target must be exactly the experience of a level up to the cap. If levels begin at 0, 100
  // and 250, a card with 100 can go to 250 for 150 dollars, but not to 200.
  const bool isLevel = std::ranges::any_of(
      levels, [&](const auto& row) { return row.level() <= cap && ExpFor(row, rarity) == request.toexp(); });
  // Refusing a target that isn't higher also keeps the price above 0, so a boost can't add
  // dollars.
  if (!isLevel || request.toexp() <= card.exp()) RefuseInput("the card can't be boosted to that");
  const int64_t price = request.toexp() - card.exp();
  if (price > assets.User().dollar()) throw Refusal(::enm::ERROR_SHORT_DOLLAR, "the account lacks the dollars");
  assets.User().set_dollar(assets.User().dollar() - price);
  card.set_exp(request.toexp());
  assets.Save();
  CountMission(call, call.session.userId, MissionTarget::CardBoost);
}

void SetMainMagazine(Call& call, const ::Home::SetMainMagazine::Req& request, ::Home::SetMainMagazine::Res&) {
  Assets assets(call.store, call.site, call.session.userId);
  const bool isStored =
      std::ranges::count(assets.Magazines().magazine(), request.magazineidx(), &::common::Magazine::idx) > 0;
  // Being stored isn't enough: the index must also lie below the number of magazines that the
  // license allows now.
  if (!isStored || request.magazineidx() >= assets.License().deckcount()) RefuseInput("there is no such magazine");
  assets.User().set_mainmagazineidx(request.magazineidx());
  assets.Save();
}

void SetMagazine(Call& call, const ::Home::SetMagazine::Req& request, ::Home::SetMagazine::Res&) {
  Assets assets(call.store, call.site, call.session.userId);
  const int count = assets.License().deckcount();
  if (request.magazine_size() > count) RefuseInput("too many magazines");
  for (const auto& sent : request.magazine()) {
    // Sets drop duplicates, so their sizes below tell whether all positions and all cards differ.
    std::set<int> positions, cards;
    for (const auto& slot : sent.loadedbullet()) {
      if (slot.position() < 0 || slot.position() >= MagazineSlots || !assets.OwnsCard(slot.bulletid()))
        RefuseInput("a slot or a card that isn't there");
      positions.insert(slot.position());
      cards.insert(slot.bulletid());
    }
    // Four distinct positions from 0 to 3 fill every slot. The cards 7, 7, 8 and 9 leave a set of
    // three, and the magazine is refused.
    if (sent.idx() < 0 || sent.idx() >= count || sent.loadedbullet_size() != MagazineSlots ||
        positions.size() != MagazineSlots || cards.size() != MagazineSlots) {
      RefuseInput("a magazine holds four different cards");
    }
    auto& magazines = *assets.Magazines().mutable_magazine();
    // The search is repeated for each magazine, since Add may move the elements. A sent magazine
    // replaces the one with its index as a whole, and those not sent stay.
    const auto held = std::ranges::find(magazines, sent.idx(), &::common::Magazine::idx);
    (held == magazines.end() ? *magazines.Add() : *held) = sent;
  }
  // One Save for the whole request: if one magazine is refused, none is stored.
  assets.Save();
}

// Calls finds a handler by the type of its request. Access::Player makes it refuse these calls
// without a login, so the handlers can count on a user id.
const Domain collection([](Handlers& handlers) {
  handlers.Add(Access::Player, GetGang);
  handlers.Add(Access::Player, GetBullet);
  handlers.Add(Access::Player, GetTicket);
  handlers.Add(Access::Player, SetMainGang);
  handlers.Add(Access::Player, SetCostume);
  handlers.Add(Access::Player, BoostBullet);
  handlers.Add(Access::Player, SetMainMagazine);
  handlers.Add(Access::Player, SetMagazine);
});

}  // namespace
}  // namespace Qel::Serving
