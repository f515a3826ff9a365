#include <array>

#include "proto/account.pb.h"
#include "proto/tables/BulletData.pb.h"
#include "proto/tables/GachaLineup.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/GangPartsSetData.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/CardDraw.h"
#include "tools/homeserver/Chance.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/Missions.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

enum GachaKind { CardGacha, GangGacha, CostumeGacha };

constexpr int LeftButton = 0;
constexpr int RightButton = 1;
constexpr int64_t SecondsOfAnHour = 3600;
constexpr int HoursOfADay = 24;
constexpr int SuperRare = 2;
constexpr int UltraRare = 3;

// A row of the tables, and what the player has done with it.
struct Gacha {
  ::GachaLineup::Item row;
  ::Account::GachaPlays::Gacha plays;

  bool IsUsedUp() const { return row.plays() > 0 && plays.count() >= row.plays(); }
  bool Waits(int64_t now) const {
    return plays.lastdate() <= now && now < plays.lastdate() + row.hours() * SecondsOfAnHour;
  }
};

// The gachas that the player hasn't used up.
std::vector<Gacha> OpenGachas(const Call& call) {
  const auto all = call.store.Load<::Account::GachaPlays>(call.session.userId);
  std::vector<Gacha> open;
  for (const auto& row : Rows<::GachaLineup::Store>(call.site)) {
    Gacha gacha{.row = row};
    const auto plays = std::ranges::find(all.gacha(), row.id(), &::Account::GachaPlays::Gacha::gachaid);
    if (plays != all.gacha().end()) gacha.plays = *plays;
    if (!gacha.IsUsedUp()) open.push_back(std::move(gacha));
  }
  return open;
}

Gacha FindGacha(const Call& call, int gachaId, bool isForCards) {
  for (Gacha& gacha : OpenGachas(call)) {
    const bool isIt = gacha.row.id() == gachaId && (gacha.row.kind() == CardGacha) == isForCards;
    if (isIt && !gacha.Waits(call.site.clock.UnixTime())) return std::move(gacha);
  }
  throw Refusal(::enm::ERROR_PASSED_DATE, "that gacha can't be played now");
}

void BookPlay(const Call& call, Gacha gacha, int cards) {
  gacha.plays.set_gachaid(gacha.row.id());
  gacha.plays.set_lastdate(call.site.clock.UnixTime());
  gacha.plays.set_count(gacha.plays.count() + 1);
  gacha.plays.set_cards(gacha.plays.cards() + cards);
  auto all = call.store.Load<::Account::GachaPlays>(call.session.userId);
  const auto held = std::ranges::find(*all.mutable_gacha(), gacha.row.id(), &::Account::GachaPlays::Gacha::gachaid);
  (held == all.mutable_gacha()->end() ? *all.add_gacha() : *held) = gacha.plays;
  call.store.Save(call.session.userId, all);
}

// The button's price.
Price PriceOf(const ::GachaLineup::Item& row, int button) {
  if (button == RightButton) return {row.payment(), row.price(), row.ticketid()};
  if (button == LeftButton && row.kind() == CardGacha && row.leftnumber() > 0)
    return {row.payment(), row.leftprice(), row.ticketid()};
  if (button == LeftButton && row.leftpayment() > 0) return {row.leftpayment(), row.leftprice(), row.leftticketid()};
  throw Refusal(::enm::ERROR_BAD_PARAMERTER, "that gacha has no such button");
}

// --- Cards ---

void GetBulletGacha(Call& call, const ::Home::GetBulletGacha::Req&, ::Home::GetBulletGacha::Res& answer) {
  const Texts texts(call.site);
  auto& list = *answer.add_gachalist();
  for (const Gacha& gacha : OpenGachas(call)) {
    const ::GachaLineup::Item& row = gacha.row;
    if (row.kind() != CardGacha) continue;
    auto& shown = *list.add_gacha();
    shown.set_gachaid(row.id());
    shown.set_payment(static_cast<::Home::GetBulletGacha::Payment>(row.payment()));
    shown.set_paymentid(row.ticketid());
    shown.set_bannerurl(row.bannerurl());
    const bool waits = gacha.Waits(call.site.clock.UnixTime());
    shown.set_gachastatus(waits ? ::Home::GetBulletGacha::INVALID : ::Home::GetBulletGacha::VALID);
    if (row.plays() > 0) {
      shown.mutable_limitedcount()->set_count(row.plays());
    } else if (row.hours() > 0) {
      shown.mutable_limitedtime()->set_period(row.hours());
    } else {
      shown.mutable_limitednone();
    }
    shown.mutable_rightbutton()->set_price(row.price());
    shown.mutable_rightbutton()->set_playnum(row.number());
    shown.mutable_rightbutton()->set_caption(texts.Get(row.title()));
    if (row.leftnumber() > 0) {
      shown.mutable_button()->set_price(row.leftprice());
      shown.mutable_button()->set_playnum(row.leftnumber());
      shown.mutable_button()->set_caption(texts.Get(row.lefttitle()));
    }
    if (row.bonusdraws() > 0) {
      auto& bonus = *shown.add_ticketreward();
      bonus.set_ticketid(row.bonusticketid());
      bonus.set_requiredplaycount(row.bonusdraws() - gacha.plays.cards() % row.bonusdraws());
    }
    shown.mutable_purchaseinfo()->set_lastdate(gacha.plays.lastdate());
    shown.mutable_purchaseinfo()->set_count(gacha.plays.count());
  }
}

// The gachas that the player may be reminded of when they are free again.
void GetLocalNotification(Call& call, const ::Home::GetLocalNotification::Req&,
                          ::Home::GetLocalNotification::Res& answer) {
  for (const Gacha& gacha : OpenGachas(call)) {
    if (gacha.row.kind() != CardGacha || gacha.row.hours() == 0) continue;
    auto& reminder = *answer.add_regularfreebulletgacha();
    reminder.set_gachaid(gacha.row.id());
    // A reminder after less than a day could come at night.
    reminder.set_cycle(std::max(gacha.row.hours(), HoursOfADay));
    reminder.set_lastdate(gacha.plays.lastdate());
  }
}

using DrawnCards = google::protobuf::RepeatedPtrField<::Home::PlayBulletGacha::Res::BulletEffect>;

// Lists each drawn card once, with the number of its copies.
void DrawCards(const CardDraw& draw, int number, DrawnCards& drawn) {
  for (int left = number; left > 0; --left) {
    const int cardId = draw.Draw();
    auto card = std::ranges::find(drawn, cardId, &::Home::PlayBulletGacha::Res::BulletEffect::bulletid);
    if (card == drawn.end()) {
      drawn.Add()->set_bulletid(cardId);
      card = std::prev(drawn.end());
    }
    card->set_count(card->count() + 1);
  }
}

void GiveCards(const Site& site, Assets& assets, ::Home::PlayBulletGacha::Res& answer) {
  int bestRarity = 0;
  for (auto& drawn : *answer.mutable_bulleteffect()) {
    const ::common::Bullet& card = assets.GiveCard(drawn.bulletid(), drawn.count());
    *answer.add_bulletoverwrite() = card;
    drawn.set_first(card.count() == drawn.count());
    drawn.set_limitdollar(PayForSurplus(site, assets, card, drawn.count()));
    bestRarity = std::max(bestRarity, RowOf<::BulletData::Store>(site, card.bulletid()).rarity());
  }
  if (bestRarity == SuperRare) answer.set_effect(::Home::PlayBulletGacha::Res::SR);
  if (bestRarity == UltraRare) answer.set_effect(::Home::PlayBulletGacha::Res::UR);
}

// Some gachas give a ticket whenever the player has drawn so many cards from them.
void GiveBonusTickets(const Gacha& gacha, int number, Assets& assets, ::Home::PlayBulletGacha::Res& answer) {
  const int interval = gacha.row.bonusdraws();
  const int cards = gacha.plays.cards();
  const int tickets = interval > 0 ? (cards + number) / interval - cards / interval : 0;
  if (tickets <= 0) return;
  *answer.add_ticketoverwrite() = assets.GiveTickets(gacha.row.bonusticketid(), tickets);
  auto& gained = *answer.add_ticketeffect();
  gained.set_id(gacha.row.bonusticketid());
  gained.set_count(tickets);
}

void PlayBulletGacha(Call& call, const ::Home::PlayBulletGacha::Req& request, ::Home::PlayBulletGacha::Res& answer) {
  const Gacha gacha = FindGacha(call, request.gachaid(), true);
  const ::GachaLineup::Item& row = gacha.row;
  Assets assets(call.store, call.site, call.session.userId);
  assets.Pay(PriceOf(row, request.buttonno()), request.bill());

  const int number = request.buttonno() == LeftButton ? row.leftnumber() : row.number();
  const CardDraw draw(call.site, row.pool(), assets.User().battlerank().bestrankid());
  DrawCards(draw, number, *answer.mutable_bulleteffect());
  GiveCards(call.site, assets, answer);
  GiveBonusTickets(gacha, number, assets, answer);
  answer.set_dollaroverwrite(assets.User().dollar());
  assets.Save();
  BookPlay(call, gacha, number);
  CountMission(call, call.session.userId, MissionTarget::CardGacha);
}

// --- Gangs and their costumes ---

// The gangs that a draw can bring.
std::vector<int> GangsToDraw(const Site& site, Assets& assets, bool onlyNew) {
  std::vector<int> ids;
  for (const auto& gang : Rows<::GangData::Store>(site)) {
    if (!onlyNew || !assets.FindGang(gang.id())) ids.push_back(gang.id());
  }
  return ids;
}

void WriteButton(const Price& price, ::Home::GetGangGacha::ButtonInfo& button) {
  button.set_payment(static_cast<::Home::GetGangGacha::Payment>(price.payment));
  button.set_paymentid(price.ticketId);
  button.set_price(int(price.amount));
}

void GetGangGacha(Call& call, const ::Home::GetGangGacha::Req&, ::Home::GetGangGacha::Res& answer) {
  const Texts texts(call.site);
  Assets assets(call.store, call.site, call.session.userId);
  for (const Gacha& gacha : OpenGachas(call)) {
    const ::GachaLineup::Item& row = gacha.row;
    if (row.kind() == CardGacha || GangsToDraw(call.site, assets, row.onlynew()).empty()) continue;
    auto& shown = row.kind() == GangGacha ? *answer.add_gacha() : *answer.add_partsgacha();
    shown.set_gachaid(row.id());
    shown.set_bannerurl(row.bannerurl());
    shown.set_title(texts.Get(row.title()));
    shown.set_comment(texts.Get(row.lefttitle()));
    if (row.plays() > 0) {
      shown.mutable_limitedcount()->set_count(row.plays());
    } else {
      shown.mutable_limitednone();
    }
    WriteButton(PriceOf(row, RightButton), *shown.mutable_rightbutton());
    if (row.leftpayment() > 0) WriteButton(PriceOf(row, LeftButton), *shown.mutable_leftbutton());
    shown.mutable_purchaseinfo()->set_lastdate(gacha.plays.lastdate());
    shown.mutable_purchaseinfo()->set_count(gacha.plays.count());
  }
}

void DrawGang(const Site& site, Assets& assets, bool onlyNew, ::Home::PlayGangGacha::Res& answer) {
  const std::vector<int> ids = GangsToDraw(site, assets, onlyNew);
  if (ids.empty()) throw Refusal(::enm::ERROR_PASSED_DATE, "the account has every gang");
  const ::common::Gangster& gang = assets.GiveGang(ids[DrawIndex(ids.size())]);
  if (gang.count() == 1) {
    *answer.mutable_gang()->mutable_gangoverwrite() = gang;
    answer.set_effect(::Home::PlayGangGacha::Res::GANG);
    return;
  }
  auto& prize = *answer.mutable_gangoverlapping();
  prize.set_gangid(gang.gangid());
  prize.set_gangcount(gang.count());
  prize.set_dollareffect(int64_t(Tuning(site, "GACHA_01").param05()));
  assets.GiveDollars(prize.dollareffect());
  prize.set_dollaroverwrite(assets.User().dollar());
}

using PartIds = std::vector<int64_t>;

std::vector<PartIds> CostumesOf(const Site& site, Assets& assets) {
  const auto parts = Rows<::GangPartsData::Store>(site);
  std::vector<PartIds> sets;
  for (const auto& row : Rows<::GangPartsSetData::Store>(site)) {
    const auto mainPart = std::ranges::find(parts, row.mainpartid(), &::GangPartsData::Item::id);
    if (mainPart == parts.end() || !assets.FindGang(mainPart->gangid())) continue;
    PartIds& set =
        sets.emplace_back(PartIds{row.mainpartid(), row.subpart0(), row.subpart1(), row.subpart2(), row.subpart3(),
                                  row.subpart4(), row.subpart5(), row.subpart6(), row.subpart7()});
    std::erase(set, 0);
  }
  return sets;
}

// A set for one of the player's gangs. One that is owned comes only if all are, and then with dollars.
void DrawCostume(const Site& site, Assets& assets, ::Home::PlayGangGacha::Res& answer) {
  std::vector<PartIds> sets = CostumesOf(site, assets);
  const auto isOwned = [&](const PartIds& set) {
    return std::ranges::all_of(set, [&](int64_t partId) { return assets.OwnsPart(partId); });
  };
  const bool ownsAll = std::ranges::all_of(sets, isOwned);
  if (!ownsAll) std::erase_if(sets, isOwned);
  if (sets.empty()) throw Refusal(::enm::ERROR_PASSED_DATE, "there is no costume for these gangs");

  auto& prize = *answer.mutable_parts();
  for (const int64_t partId : sets[DrawIndex(sets.size())]) {
    *prize.add_partsoverwrite() = assets.GivePart(partId);
    auto& won = *prize.add_partseffect();
    won.set_partsid(partId);
    won.set_count(1);
  }
  if (ownsAll) prize.set_dollareffect(int64_t(Tuning(site, "GACHA_01").param06()));
  assets.GiveDollars(prize.dollareffect());
  prize.set_dollaroverwrite(assets.User().dollar());
}

void PlayGangGacha(Call& call, const ::Home::PlayGangGacha::Req& request, ::Home::PlayGangGacha::Res& answer) {
  const Gacha gacha = FindGacha(call, request.gachaid(), false);
  Assets assets(call.store, call.site, call.session.userId);
  assets.Pay(PriceOf(gacha.row, request.buttonno()), request.bill());
  if (gacha.row.kind() == GangGacha) {
    DrawGang(call.site, assets, gacha.row.onlynew(), answer);
  } else {
    DrawCostume(call.site, assets, answer);
  }
  assets.Save();
  BookPlay(call, gacha, 0);
}

const Domain gachas([](Handlers& handlers) {
  handlers.Add(Access::Player, GetLocalNotification);
  handlers.Add(Access::Player, GetBulletGacha);
  handlers.Add(Access::Player, PlayBulletGacha);
  handlers.Add(Access::Player, GetGangGacha);
  handlers.Add(Access::Player, PlayGangGacha);
});

}  // namespace
}  // namespace Qel::Serving
