/*
 * Works out what the player can pay with, fills in bills, and changes the local balances
 * afterwards. CreateBillData only reads: it writes the price beside the balance held at that
 * moment, and ConsumeAssets later subtracts the price in the bill. UpdateAssetByReward instead
 * replaces balances with the server's totals. Credits, dollars and the VIP licence are in the
 * user's record, tickets in the Ticket cache.
 */
#include <limits>
#include <utility>

#include "engine/base/Log.h"
#include "online/masterdata/ParamException.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserData.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"

namespace Qel {
namespace {

// Credits and tickets are 32-bit counts, and truncating a price would change it.
int32_t AsCount(int64_t price) {
  // 2147483647 still passes; 2147483648 throws, where a bare cast would turn it into -2147483648.
  if (!std::in_range<int32_t>(price)) throw std::out_of_range(fmt::format("a bill can't hold the price {}", price));
  return static_cast<int32_t>(price);
}

// The server may send any numbers, so this wraps where a plain subtraction would be undefined.
template <std::signed_integral Number>
Number Less(Number held, Number price) {
  using Unsigned = std::make_unsigned_t<Number>;
  // Unsigned arithmetic wraps by definition. The result isn't held at zero: 5 less 8 gives -3.
  return static_cast<Number>(static_cast<Unsigned>(held) - static_cast<Unsigned>(price));
}

void BillCredits(::common::Bill::BillCredit& bill, const ::common::Credit& held, int32_t price, bool freeFirst) {
  // With 30 free and 200 charged credits, a price of 100 becomes 30 free and 70 charged if free
  // ones go first, else 0 and 100. Nothing here checks that the charged credits suffice.
  const int32_t free = freeFirst ? std::min(price, held.free()) : 0;
  bill.mutable_price()->set_free(free);
  bill.mutable_price()->set_charged(Less(price, free));
  *bill.mutable_current() = held;
}

}  // namespace

::common::Ticket& UserData::HeldTicket(int32_t ticketId) const {
  const TicketDataCache::Item ticket = Ticket->Get(ticketId);
  if (!ticket) throw std::out_of_range(fmt::format("user ticket not found.: ticketId = {}", ticketId));
  // The reference outlives the local pointer because the cache holds the record too. Don't keep it
  // past a Clear or Remove.
  return *ticket;
}

int64_t UserData::BalanceFor(PaymentType paymentType, int32_t paymentId) const {
  const ::common::User& user = UserManager::I()->User();
  switch (paymentType) {
    // The largest value, so a comparison with any price succeeds.
    case PaymentType::Free: return std::numeric_limits<int64_t>::max();
    case PaymentType::CreditCharged: return user.credit().charged();
    case PaymentType::Credit: return ProtocolEx::Total(user.credit());
    case PaymentType::Ticket: {
      const TicketDataCache::Item ticket = Ticket->Get(paymentId);
      // A ticket that is not in the cache counts as none held, while CreateBillData throws for it.
      return ticket ? ticket->count() : 0;
    }
    case PaymentType::Dollar: return user.dollar();
    case PaymentType::Invalid: break;
  }
  return 0;
}

::common::Bill UserData::CreateBillData(PaymentType paymentType, int64_t price, int32_t paymentId) const {
  const ::common::User& user = UserManager::I()->User();
  ::common::Bill bill;
  switch (paymentType) {
    // Touching the field is enough to mark the bill as free; it has no amount to set.
    case PaymentType::Free: bill.mutable_billfree(); break;
    case PaymentType::CreditCharged:
    case PaymentType::Credit:
      BillCredits(*bill.mutable_billcredit(), user.credit(), AsCount(price), paymentType == PaymentType::Credit);
      break;
    case PaymentType::Ticket:
      bill.mutable_billticket()->set_ticketid(paymentId);
      bill.mutable_billticket()->set_price(AsCount(price));
      bill.mutable_billticket()->set_current(HeldTicket(paymentId).count());
      break;
    case PaymentType::Dollar:
      bill.mutable_billdollar()->set_price(price);
      bill.mutable_billdollar()->set_current(user.dollar());
      break;
    // Leaves a bill of no kind, for which ConsumeAssets changes nothing.
    case PaymentType::Invalid: break;
  }
  return bill;
}

void UserData::ConsumeAssets(::common::User& user, const ::common::Bill& bill) {
  if (bill.has_billticket()) {
    ::common::Ticket& ticket = HeldTicket(bill.billticket().ticketid());
    // Changes the cached record itself, so whoever holds this ticket sees the new count.
    ticket.set_count(Less(ticket.count(), bill.billticket().price()));
  } else if (bill.has_billdollar()) {
    user.set_dollar(Less(user.dollar(), bill.billdollar().price()));
  } else if (bill.has_billcredit()) {
    const ::common::Credit& price = bill.billcredit().price();
    ::common::Credit& credit = *user.mutable_credit();
    // Follows the split made in the bill: 200 charged and 30 free, less 70 and 30, leaves 130 and
    // 0.
    credit.set_charged(Less(credit.charged(), price.charged()));
    credit.set_free(Less(credit.free(), price.free()));
  }
}

void UserData::UpdateAssetByReward(const ::common::RewardOverwrite& reward) {
  // Protobuf returns the default instance for an answer that has no reward.
  if (&reward == &::common::RewardOverwrite::default_instance()) return;
  ::common::User& user = UserManager::I()->User();
  // Replaced, not added to: a reward that says 500 makes it 500. Without this field the old
  // credits stay.
  if (reward.has_cregit()) *user.mutable_credit() = reward.cregit();
  user.set_dollar(reward.dollar());
  // Gangs come before parts, because overwriting a gang replaces its whole record, including parts
  // that had just been added.
  for (const auto& gang : reward.gang()) Gang->Overwrite(gang);
  for (const auto& parts : reward.parts()) {
    try {
      Gang->Overwrite(parts);
    } catch (const ParamException& unknown) {
      // The server has still granted the rest.
      Log::Warning("a reward's part is left out: {}", unknown.what());
    }
  }
  for (const auto& bullet : reward.bullet()) Bullet->Overwrite(bullet);
  for (const auto& vault : reward.vault()) Vault->Overwrite(vault);
  for (const auto& ticket : reward.ticket()) Ticket->Overwrite(ticket);
  if (reward.has_viplicense()) {
    *user.mutable_vip() = reward.viplicense();
  } else {
    // Unlike missing credits, a missing licence removes the one the user had.
    user.clear_vip();
  }
  // Published once at the end, so listeners see all the changes together.
  UserManager::I()->PublishUser();
}

}  // namespace Qel
