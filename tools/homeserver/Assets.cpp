/*
 * Changes what one account owns, in memory: Pay takes, the Give methods add, and Save writes back
 * the records that are held. A refusal thrown before Save therefore leaves the stored records as
 * they were; only the mark that Once sets is written at once. Give maps a reward to its Give
 * method and notes the new state of each item in `changed`, to which Totals adds the balances. The
 * list entries are found or made by EntryOf, and an entry can exist with a count of 0.
 */
#include "tools/homeserver/Assets.h"

#include "proto/tables/BulletData.pb.h"
#include "proto/tables/GangData.pb.h"
#include "proto/tables/GangPartsData.pb.h"
#include "proto/tables/VaultData.pb.h"
#include "tools/homeserver/Rows.h"

namespace Qel::Serving {
namespace {

constexpr int64_t MostDollars = 1'000'000'000'000;
constexpr int64_t SecondsOfAMinute = 60;

// The sum is made in 64 bits and then capped, so a full count stays at INT32_MAX and doesn't turn
// negative.
int Sum(int64_t held, int64_t more) { return static_cast<int>(std::min<int64_t>(held + more, INT32_MAX)); }

// The entry of a list that has this id; a new one if there is none.
template <class Entry, class Id>
Entry& EntryOf(google::protobuf::RepeatedPtrField<Entry>& entries, Id id, Id (Entry::*get)() const,
               void (Entry::*set)(Id)) {
  const auto held = std::ranges::find(entries, id, get);
  if (held != entries.end()) return *held;
  Entry& added = *entries.Add();
  (added.*set)(id);
  // A new entry has its id and a count of 0, by which GiveCard knows a first copy. The reference
  // outlives later additions, since the list holds its entries by pointer.
  return added;
}

::common::GangParts& PartOf(::common::Gangster& gang, int64_t partId) {
  return EntryOf(*gang.mutable_parts(), partId, &::common::GangParts::partid, &::common::GangParts::set_partid);
}

// Its default costume, and the parts of that.
void Dress(const Site& site, ::common::Gangster& gang) {
  const auto row = RowOf<::GangData::Store>(site, gang.gangid());
  auto& costume = *gang.add_costume();
  // One place for each kind of part, with the kind as the index. A kind without a default part
  // keeps 0.
  costume.mutable_partsid()->Resize(PartKinds, 0);
  for (const auto& part : Rows<::GangPartsData::Store>(site)) {
    const bool isDefault = part.variation() == row.defaultvariation() && part.color() == row.defaultcolor();
    if (part.gangid() != gang.gangid() || !isDefault || part.type() < 0 || part.type() >= PartKinds) continue;
    costume.set_partsid(part.type(), part.id());
    ::common::GangParts& held = PartOf(gang, part.id());
    // Makes sure of one copy without adding to those that are held: a part that was given twice
    // before its gang stays at 2.
    held.set_count(std::max(1, held.count()));
  }
}

// If the bill names the right balance, the client knows what the account lacks, and is told that.
[[noreturn]] void RefuseBill(bool isBalanceRight, ::enm::Result shortage) {
  throw Refusal(isBalanceRight ? shortage : ::enm::ERROR_DATA_MISMATCH, "the account doesn't hold that much");
}

// Takes the bill's credits. Returns how many of them count towards a price in that kind of payment.
int64_t PayCredits(::common::Credit& held, const ::common::Bill::BillCredit& bill, int payment) {
  const ::common::Credit& price = bill.price();
  // The client has missed an answer, and might pay again for what that has brought.
  if (bill.has_current() && (bill.current().charged() != held.charged() || bill.current().free() != held.free()))
    throw Refusal(::enm::ERROR_DATA_MISMATCH, "the account doesn't hold what the bill says");
  // Bought and free credits are compared separately, and neither fills in for the other: a price
  // of 5 bought ones is refused to an account with 3 bought and 10 free.
  const bool onlyBought = payment == ::Home::GetBulletGacha::PAYMENT_CREDIT_CHARGED;
  if (price.charged() > held.charged() || price.free() > held.free())
    RefuseBill(bill.has_current(), onlyBought ? ::enm::ERROR_SHORT_GG_CHARGED : ::enm::ERROR_SHORT_GG);
  held.set_charged(held.charged() - price.charged());
  held.set_free(held.free() - price.free());
  // All of the bill has been taken by now, but free credits don't count towards a price in bought
  // ones. A bill of 30 bought and 20 free counts as 30 there, as 50 for a price in any credits,
  // and as 0 for a price in another kind of payment.
  if (onlyBought) return price.charged();
  return payment == ::Home::GetBulletGacha::PAYMENT_CREDIT ? int64_t{price.charged()} + price.free() : 0;
}

void PayDollars(::common::User& user, const ::common::Bill::BillDollar& bill) {
  if (bill.price() > user.dollar()) RefuseBill(bill.current() == user.dollar(), ::enm::ERROR_SHORT_DOLLAR);
  user.set_dollar(user.dollar() - bill.price());
}

void PayTickets(::Home::GetTicket::Res& tickets, const ::common::Bill::BillTicket& bill) {
  auto& held = *tickets.mutable_ticket();
  const auto used = std::ranges::find(held, bill.ticketid(), &::common::Ticket::id);
  // A current count above 0 must equal what is held; 0 is taken as not stated. Each failure here
  // is answered as a data mismatch, even a plain shortage.
  if (used == held.end() || bill.price() > used->count() || (bill.current() > 0 && bill.current() != used->count()))
    RefuseBill(false, {});
  used->set_count(used->count() - bill.price());
}

}  // namespace

void Assets::Save() {
  const auto save = [this](const auto& record) {
    if (record) store.Save(userId, *record);
  };
  save(user);
  save(gangs);
  save(cards);
  save(magazines);
  save(tickets);
  save(vaults);
  save(profile);
}

bool Assets::IsVip() {
  const int64_t now = site.clock.UnixTime();
  // Both ends belong to the membership.
  return User().vip().startdate() <= now && now <= User().vip().enddate();
}

::GangLicense::Item Assets::License() {
  const auto rows = Rows<::GangLicense::Store>(site);
  const auto row = std::ranges::find(rows, IsVip() ? "vip" : "ordinary", &::GangLicense::Item::name);
  // Without a row of that name the first one applies, so the table needs at least one row.
  return row == rows.end() ? rows.front() : *row;
}

bool Assets::Once(std::string_view cause) {
  // The row comes back only if it was inserted, so the first call for a cause gives true and a
  // repetition gives false.
  return !store.Tables().Run("INSERT OR IGNORE INTO grants VALUES (?, ?) RETURNING 1", {userId, cause}).empty();
}

void Assets::Pay(const Price& price, const ::common::Bill& bill) {
  const auto& credits = bill.billcredit();
  const auto& dollars = bill.billdollar();
  const auto& ticket = bill.billticket();
  // Subtracting a negative price would raise the balance, so this has to come before any payment.
  if (credits.price().charged() < 0 || credits.price().free() < 0 || dollars.price() < 0 || ticket.price() < 0)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "a bill with a negative price");

  int64_t paid = 0;  // in what the price is in
  // Only the first kind that the bill has is taken, in the order credits, dollars, tickets. A kind
  // that isn't the price's leaves `paid` at 0, which is too little for any price above 0.
  if (bill.has_billcredit()) {
    paid = PayCredits(*User().mutable_credit(), credits, price.payment);
  } else if (bill.has_billdollar()) {
    PayDollars(User(), dollars);
    if (price.payment == ::Home::GetBulletGacha::PAYMENT_DOLLAR) paid = dollars.price();
  } else if (bill.has_billticket()) {
    PayTickets(Tickets(), ticket);
    if (price.payment == ::Home::GetBulletGacha::PAYMENT_TICKET && price.ticketId == ticket.ticketid())
      paid = ticket.price();
  }
  // The balance in memory is already lowered here, so after this refusal the caller mustn't save.
  if (paid < price.amount)
    throw Refusal(::enm::ERROR_DATA_MISMATCH, fmt::format("the price is {}, not {}", price.amount, paid));
}

const ::common::Bullet& Assets::GiveCard(int cardId, int copies) {
  auto& card = EntryOf(*Cards().mutable_bullet(), cardId, &::common::Bullet::bulletid, &::common::Bullet::set_bulletid);
  if (card.count() == 0) card.set_acquisitiondate(site.clock.UnixTime());
  card.set_count(Sum(card.count(), copies));
  return card;
}

const ::common::Gangster& Assets::GiveGang(int gangId) {
  auto& gang =
      EntryOf(*Gangs().mutable_gangster(), gangId, &::common::Gangster::gangid, &::common::Gangster::set_gangid);
  // The costume is asked for and not the count, because GivePart may have made the entry before
  // the gang itself was won. Such a gang still needs its default costume.
  if (gang.costume().empty()) Dress(site, gang);
  gang.set_count(Sum(gang.count(), 1));
  return gang;
}

const ::common::GangParts& Assets::GivePart(int64_t partId) {
  // The table tells whose part it is. If that gang isn't owned, it gets an entry with a count of
  // 0, which FindGang passes over.
  const int gangId = RowOf<::GangPartsData::Store>(site, partId).gangid();
  ::common::GangParts& part =
      PartOf(EntryOf(*Gangs().mutable_gangster(), gangId, &::common::Gangster::gangid, &::common::Gangster::set_gangid),
             partId);
  part.set_count(Sum(part.count(), 1));
  return part;
}

const ::common::Ticket& Assets::GiveTickets(int ticketId, int count) {
  auto& ticket = EntryOf(*Tickets().mutable_ticket(), ticketId, &::common::Ticket::id, &::common::Ticket::set_id);
  ticket.set_count(Sum(ticket.count(), count));
  return ticket;
}

void Assets::GiveDollars(int64_t count) { User().set_dollar(std::min(User().dollar() + count, MostDollars)); }

void Assets::GiveIcon(int iconId) {
  if (std::ranges::count(Profile().iconid(), iconId) == 0) Profile().add_iconid(iconId);
}

int Assets::FreeVaultSlots() {
  // A former member's vault may still be in a slot that only members have, and then takes none of these.
  const int slots = License().vaultslotcount();
  int free = 0;
  // The slots are looked at one by one, since held vaults may lie beyond them. With 3 slots and
  // vaults in 0 and 5 there are 2 free, where 3 - 2 would give 1.
  for (int slot = 0; slot < slots; ++slot) {
    if (std::ranges::count(Vaults().vault(), slot, &::common::Vault::index) == 0) ++free;
  }
  return free;
}

const ::common::Vault& Assets::GiveVault(int vaultId) {
  // The cost is a time in minutes: a cost of 180 opens the vault after 10800 seconds.
  const int64_t wait = RowOf<::VaultData::Store>(site, vaultId).cost() * SecondsOfAMinute;
  // Takes the lowest free slot and doesn't look at the license. The caller has to ask
  // FreeVaultSlots first, as Give does.
  int slot = 0;
  while (std::ranges::count(Vaults().vault(), slot, &::common::Vault::index) > 0) ++slot;
  auto& vault = *Vaults().add_vault();
  vault.set_index(slot);
  vault.set_vaultid(vaultId);
  vault.set_dateopen(site.clock.UnixTime() + wait);
  return vault;
}

::common::Vault Assets::TakeVault(int index) {
  auto& held = *Vaults().mutable_vault();
  const auto vault = std::ranges::find(held, index, &::common::Vault::index);
  if (vault == held.end()) throw Refusal(::enm::ERROR_DATA_MISMATCH, "that slot holds no vault");
  // Copied before the erase, which ends the life of the entry.
  const ::common::Vault taken = *vault;
  held.erase(vault);
  return taken;
}

// False means that the vaults don't fit, and then nothing has changed. All other rewards are given
// or throw.
bool Assets::Give(const ::common::Reward& reward) {
  switch (reward.content_case()) {
    case ::common::Reward::kCregit: {
      ::common::Credit& held = *User().mutable_credit();
      held.set_charged(Sum(held.charged(), reward.cregit().charged()));
      held.set_free(Sum(held.free(), reward.cregit().free()));
      return true;
    }
    case ::common::Reward::kDollar: GiveDollars(reward.dollar()); return true;
    case ::common::Reward::kGang: *changed.add_gang() = GiveGang(reward.gang().id()); return true;
    case ::common::Reward::kParts: *changed.add_parts() = GivePart(reward.parts().id()); return true;
    case ::common::Reward::kBullet:
      *changed.add_bullet() = GiveCard(reward.bullet().id(), reward.bullet().count());
      return true;
    case ::common::Reward::kIcon:
      GiveIcon(reward.icon());
      changed.add_icon(reward.icon());
      return true;
    case ::common::Reward::kTicket:
      *changed.add_ticket() = GiveTickets(reward.ticket().id(), reward.ticket().count());
      return true;
    case ::common::Reward::kVault:
      // All or nothing: two vaults with one free slot are refused together.
      if (reward.vault().count() > FreeVaultSlots()) return false;
      for (int left = reward.vault().count(); left > 0; --left) *changed.add_vault() = GiveVault(reward.vault().id());
      return true;
    case ::common::Reward::kVip: {
      const int64_t now = site.clock.UnixTime();
      ::common::VipLicense& license = *User().mutable_vip();
      // Asked before the end date moves. Afterwards a lapsed member could pass as a present one
      // and keep the old start.
      if (!IsVip()) license.set_startdate(now);
      // Days are added to what is left: 30 days on top of 5 make 35, while a lapsed membership
      // counts from now.
      license.set_enddate(std::max(now, license.enddate()) + reward.vip().days() * SecondsOfADay);
      return true;
    }
    default: throw Refusal(::enm::ERROR_DB_INCONSISTENCY, "a reward that can't be given");
  }
}

::common::RewardOverwrite Assets::Totals() {
  *changed.mutable_cregit() = User().credit();
  // The balances are read here and not in Give, so they include every reward and payment so far.
  // Call this after the last change.
  changed.set_dollar(User().dollar());
  *changed.mutable_viplicense() = User().vip();
  return changed;
}

bool Assets::OwnsCard(int cardId) {
  return std::ranges::any_of(Cards().bullet(),
                             [&](const auto& card) { return card.bulletid() == cardId && card.count() > 0; });
}

bool Assets::OwnsPart(int64_t partId) {
  // A part counts as owned even if its gang isn't. The part's count needs no test, since each
  // place that makes such an entry raises it to at least 1.
  return std::ranges::any_of(Gangs().gangster(), [&](const auto& gang) {
    return std::ranges::count(gang.parts(), partId, &::common::GangParts::partid) > 0;
  });
}

::common::Gangster* Assets::FindGang(int gangId) {
  for (auto& gang : *Gangs().mutable_gangster()) {
    // A count of 0 marks a gang of which only parts were given.
    if (gang.gangid() == gangId && gang.count() > 0) return &gang;
  }
  return nullptr;
}

void Assets::SetMainGang(int gangId) {
  // The gang must be owned and have a costume at its costumeindex: FindGang gives null for any
  // other, and the result is used at once.
  const ::common::Gangster& gang = *FindGang(gangId);
  // The choice is kept in two places, the profile and the main character, which have to name the
  // same gang.
  User().mutable_profile()->set_gangid(gangId);
  User().mutable_maincaractor()->set_id(gangId);
  *User().mutable_maincaractor()->mutable_costume() = gang.costume(gang.costumeindex());
}

google::protobuf::RepeatedPtrField<::common::BattleBullet> Assets::MainCards() {
  const auto main = std::ranges::find(Magazines().magazine(), User().mainmagazineidx(), &::common::Magazine::idx);
  std::vector<::common::Magazine::LoadedBullet> slots;
  if (main != Magazines().magazine().end()) slots.assign(main->loadedbullet().begin(), main->loadedbullet().end());
  // The stored order needn't be that of the positions, and the result carries no position, so its
  // order is all that tells the slots apart.
  std::ranges::sort(slots, {}, &::common::Magazine::LoadedBullet::position);

  google::protobuf::RepeatedPtrField<::common::BattleBullet> loaded;
  for (const auto& slot : slots) {
    const auto card = std::ranges::find(Cards().bullet(), slot.bulletid(), &::common::Bullet::bulletid);
    // A slot whose card the account lacks is left out, so the list can be shorter than the
    // magazine. Without a main magazine it is empty.
    if (card == Cards().bullet().end()) continue;
    auto& carried = *loaded.Add();
    carried.set_bulletid(card->bulletid());
    carried.set_exp(card->exp());
    carried.set_count(card->count());
  }
  KeepKnown<::BulletData::Store>(site, loaded, &::common::BattleBullet::bulletid);
  return loaded;
}

}  // namespace Qel::Serving
