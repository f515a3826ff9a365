/*
 * Sells the products of the master data in two ways. For those paid in a store, the player gets a
 * ticket, the store records a sale with it, and the receipt is then verified and the goods
 * delivered once. Those paid with credits are paid and delivered in a single call. Both ways share
 * Deliver and the PurchaseBook, which holds the counts, the age and the month's spending of one
 * player. Book and assets change in memory first, so a call has to save both.
 */
#include "proto/account.pb.h"
#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ProductData.pb.h"
#include "tools/homeserver/AppStore.h"
#include "tools/homeserver/Assets.h"
#include "tools/homeserver/Domain.h"
#include "tools/homeserver/RowReward.h"
#include "tools/homeserver/Rows.h"
#include "tools/homeserver/Texts.h"

namespace Qel::Serving {
namespace {

using Product = ::Home::GetProduct::Product;

// Counts the months of the game's calendar.
int MonthOf(int64_t unixTime) {
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(DayOf(unixTime)))};
  // Consecutive months differ by one, also across a new year: December 2023 is 2023 * 12 + 11 =
  // 24287, January 2024 is 24288.
  return int(date.year()) * 12 + int(unsigned(date.month())) - 1;
}

// What a player has bought. A new month begins without spending.
class PurchaseBook {
 public:
  explicit PurchaseBook(Call& call) : store(call.store), userId(call.session.userId) {
    store.Load(userId, kept);
    const int month = MonthOf(call.site.clock.UnixTime());
    // Only the spending starts anew; the counts of products stay, so their limits hold for good.
    // The reset is in memory until Save, and a call that only reads simply repeats it.
    if (kept.month() != month) kept.set_spent(0);
    kept.set_month(month);
  }
  void Save() { store.Save(userId, kept); }
  ::Account::Purchases& Kept() { return kept; }
  const ::Account::Purchases& Kept() const { return kept; }

  int CountOf(int productId) const {
    const auto bought = std::ranges::find(kept.product(), productId, &::Account::Purchases::Product::productid);
    return bought == kept.product().end() ? 0 : bought->count();
  }
  // A limit of 0 means none. With a limit of 3, the product is sold out once the count is 3.
  bool IsSoldOut(const ::ProductData::Item& row) const { return row.limit() > 0 && CountOf(row.id()) >= row.limit(); }
  bool HasBenefit(const ::ProductData::Item& row) const {
    // Counts purchases made so far, so ask before Add. With a benefitlimit of 1, only the first
    // purchase brings the ticket.
    return row.benefitticketid() > 0 && CountOf(row.id()) < row.benefitlimit();
  }
  void Add(int productId) {
    const int count = CountOf(productId) + 1;
    auto& products = *kept.mutable_product();
    const auto bought = std::ranges::find(products, productId, &::Account::Purchases::Product::productid);
    // Each product keeps one entry: the first purchase appends it, later ones raise its count.
    auto& product = bought == products.end() ? *products.Add() : *bought;
    product.set_productid(productId);
    product.set_count(count);
  }

 private:
  Store& store;
  const int64_t userId;
  ::Account::Purchases kept;
};

::common::Reward BenefitOf(const Site& site, const ::ProductData::Item& row) {
  ::common::Reward reward = MakeReward(site, 0, 0, row.benefitticketid());
  // The id is that of the product; the ticket's own id is inside the reward.
  reward.set_id(row.id());
  return reward;
}

// What the product itself gives.
std::vector<::common::Reward> ContentOf(const ::ProductData::Item& row) {
  // The first reward is the product and always there. An amount of 100 dollars with 20 bonus
  // dollars gives two rewards, 100 and 20, not one of 120.
  std::vector<::common::Reward> rewards(1);
  // The type decides what the amount means: charged credits, days, or, for all other types,
  // dollars.
  if (row.type() == Product::TYPE_CREDIT_CHARGED) {
    rewards[0].mutable_cregit()->set_charged(row.amount());
    rewards[0].mutable_cregit()->set_free(row.freecredits());
  } else if (row.type() == Product::TYPE_VIP) {
    rewards[0].mutable_vip()->set_days(row.amount());
  } else {
    rewards[0].set_dollar(row.amount());
  }
  if (row.bonusdollars() > 0) rewards.emplace_back().set_dollar(row.bonusdollars());
  return rewards;
}

void GetProduct(Call& call, const ::Home::GetProduct::Req&, ::Home::GetProduct::Res& answer) {
  PurchaseBook book(call);
  const Texts texts(call.site);
  for (const auto& row : Rows<::ProductData::Store>(call.site)) {
    auto& product = *answer.add_product();
    product.set_id(row.id());
    product.set_type(static_cast<Product::Type>(row.type()));
    product.set_payment(static_cast<Product::Payment>(row.payment()));
    product.set_price(row.price());
    // Every store gets the same code, by which VerifyPurchaseReceipt finds the row again.
    product.mutable_productcode()->set_storeiap(row.storecode());
    product.mutable_productcode()->set_apple(row.storecode());
    product.mutable_productcode()->set_google(row.storecode());
    product.mutable_productcode()->set_amazon(row.storecode());
    product.set_param1(row.amount());
    product.set_param2(row.freecredits());
    product.set_bonusdollar(row.bonusdollars());
    product.set_display(row.id());
    product.set_name(texts.Get(row.name()));
    product.set_description(texts.Get(row.description()));
    product.set_buttoncaption(texts.Get("PRODUCT_BUY"));
    product.set_priceformat(texts.Get(row.payment() == Product::PAYMENT_IAP ? "PRICE_YEN" : "PRICE_CREDITS"));
    product.set_bannerurl(row.bannerurl());
    product.set_limitedcount(row.limit());
    // Products that are sold out stay in the list; the client gets both the limit and the count.
    product.set_purchasedcount(book.CountOf(row.id()));
    // A benefit that is used up isn't shown, in line with what Deliver would give.
    if (!book.HasBenefit(row)) continue;
    auto& benefit = *product.add_benefit();
    *benefit.mutable_reward() = BenefitOf(call.site, row);
    benefit.set_limitedcount(row.benefitlimit());
    benefit.set_purchasedcount(book.CountOf(row.id()));
  }
  answer.set_purchaseage(book.Kept().purchaseage());
}

void SetPurchaseAge(Call& call, const ::Home::SetPurchaseAge::Req& request, ::Home::SetPurchaseAge::Res&) {
  // An age can be changed later, but not taken back to none.
  if (!::enm::PurchaseAge_IsValid(request.purchaseage()) || request.purchaseage() == ::enm::PURCHASE_AGE_NONE)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "no such age");
  PurchaseBook book(call);
  book.Kept().set_purchaseage(request.purchaseage());
  book.Save();
}

// In yen for each month; nothing for who may spend any sum.
std::optional<int64_t> MonthlyLimit(const Site& site, ::enm::PurchaseAge age) {
  const auto limits = Tuning(site, "PURCHASE_LIMIT_BY_AGE");
  // The first parameter switches the limits on; with any value but 1 nobody has one.
  if (limits.param01() != 1) return {};
  if (age == ::enm::UNDER_16) return int64_t(limits.param02());
  if (age == ::enm::UNDER_20) return int64_t(limits.param03());
  return {};
}

// Without the tickets with which something was bought: that purchase may still have to be delivered.
constexpr const char* UnusedTickets = "ticket NOT IN (SELECT ticket FROM sales)";

// A new ticket takes the place of one that was never used.
void GetPurchaseTicket(Call& call, const ::Home::GetPurchaseTicket::Req& request,
                       ::Home::GetPurchaseTicket::Res& answer) {
  const PurchaseBook book(call);
  const auto row = FindRow<::ProductData::Store>(call.site, request.productid());
  if (!row || row->payment() != Product::PAYMENT_IAP)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "no store sells that product");
  if (book.IsSoldOut(*row)) throw Refusal(::enm::ERROR_DATA_MISMATCH, "the account can't buy more of that product");
  // Tickets that are still open don't count, as spending grows only on delivery.
  const int64_t sum = book.Kept().spent() + row->price();
  // Reaching the limit exactly is allowed: with 5000 as the limit and 4500 spent, a price of 500
  // passes and one of 600 doesn't.
  if (sum > MonthlyLimit(call.site, book.Kept().purchaseage()).value_or(INT64_MAX)) {
    // Too high a sum isn't refused: the answer has the sum and no ticket, and the player's older
    // tickets stay.
    answer.set_purchaseamount(int(sum));
    return;
  }
  answer.set_purchaseticket(NewSecret());
  Database& tables = call.store.Tables();
  // Has to run before the INSERT, because the new ticket has no sale yet and would be deleted too.
  tables.Run(fmt::format("DELETE FROM purchase_tickets WHERE account = ? AND {}", UnusedTickets).c_str(),
             {call.session.userId});
  tables.Run("INSERT INTO purchase_tickets (ticket, account, product) VALUES (?, ?, ?)",
             {answer.purchaseticket(), call.session.userId, int64_t{row->id()}});
}

void CancelPurchaseTicket(Call& call, const ::Home::CancelPurchaseTicket::Req& request,
                          ::Home::CancelPurchaseTicket::Res&) {
  // Cancelling a ticket that is unknown, another account's or already in a sale deletes nothing,
  // and the call still succeeds.
  call.store.Tables().Run(
      fmt::format("DELETE FROM purchase_tickets WHERE account = ? AND ticket = ? AND {}", UnusedTickets).c_str(),
      {call.session.userId, request.purchaseticket()});
}

// Gives the product and what comes with it, and returns what comes with it.
std::vector<::common::Reward> Deliver(const Site& site, Assets& assets, PurchaseBook& book,
                                      const ::ProductData::Item& row) {
  for (const ::common::Reward& reward : ContentOf(row)) assets.Give(reward);
  std::vector<::common::Reward> benefits;
  // Has to be asked before Add raises the count, or a benefit for the first purchase only would
  // never be given.
  if (book.HasBenefit(row)) benefits.push_back(BenefitOf(site, row));
  for (const ::common::Reward& benefit : benefits) assets.Give(benefit);
  // Nothing is stored here; the caller saves the book and the assets.
  book.Add(row.id());
  return benefits;
}

enum class TicketState { Unknown, Open, Delivered };

// The product has to match too, so a ticket made for another product is Unknown.
TicketState StateOf(Store& store, const std::string& ticket, int productId) {
  const auto rows = store.Tables().Run("SELECT delivered FROM purchase_tickets WHERE ticket = ? AND product = ?",
                                       {ticket, int64_t{productId}});
  if (rows.empty()) return TicketState::Unknown;
  return rows[0].Number(0) != 0 ? TicketState::Delivered : TicketState::Open;
}

// Gives what the store has sold, once for each ticket, to whoever is logged in at the device that bought it: the
// account there may have changed since. The client may have been killed before it could tell the server, so a purchase
// from the background names no ticket; the store knows it.
void VerifyPurchaseReceipt(Call& call, const ::Home::VerifyPurchaseReceipt::Req& request,
                           ::Home::VerifyPurchaseReceipt::Res& answer) {
  const auto sale = AppStore::Verify(call.store, request.iaptransactionid(), request.iapreceipt());
  const auto rows = Rows<::ProductData::Store>(call.site);
  const auto row = std::ranges::find(rows, request.iapproductcode(), &::ProductData::Item::storecode);
  // The order matters: sale and row are looked into only once both are known to exist. A request
  // from the foreground must name the ticket of the sale.
  const bool isRight = sale && row != rows.end() && sale->productcode() == row->storecode() &&
                       (request.isbackground() || request.purchaseticket() == sale->ticket());
  const TicketState state = isRight ? StateOf(call.store, sale->ticket(), row->id()) : TicketState::Unknown;
  if (state == TicketState::Unknown) {
    answer.set_receiptresult(::Home::VerifyPurchaseReceipt::UNPROCESSABLE);
    return;
  }
  Assets assets(call.store, call.site, call.session.userId);
  // Also filled in when the ticket was delivered before, so a repeated request still learns what
  // was bought, though nothing is given again and no benefit is listed.
  for (const ::common::Reward& reward : ContentOf(*row)) *answer.add_product() = reward;
  if (state == TicketState::Open) {
    PurchaseBook book(call);
    for (const auto& benefit : Deliver(call.site, assets, book, *row)) *answer.add_product() = benefit;
    // Counts in the month of delivery: a ticket taken on 31 January and delivered on 1 February
    // adds to February.
    book.Kept().set_spent(book.Kept().spent() + row->price());
    book.Save();
    assets.Save();
    // From now on StateOf finds the ticket Delivered, so the same receipt gives nothing more.
    call.store.Tables().Run("UPDATE purchase_tickets SET delivered = 1 WHERE ticket = ?", {sale->ticket()});
  }
  *answer.mutable_reward() = assets.Totals();
}

void BuyNonIapProduct(Call& call, const ::Home::BuyNonIapProduct::Req& request, ::Home::BuyNonIapProduct::Res& answer) {
  const auto row = FindRow<::ProductData::Store>(call.site, request.productid());
  // Products of a store have to go through a ticket and a receipt instead.
  if (!row || row->payment() == Product::PAYMENT_IAP)
    throw Refusal(::enm::ERROR_BAD_PARAMERTER, "that product isn't sold for credits");
  PurchaseBook book(call);
  if (book.IsSoldOut(*row)) throw Refusal(::enm::ERROR_DATA_MISMATCH, "the account can't buy more of that product");
  Assets assets(call.store, call.site, call.session.userId);
  const bool onlyBought = row->payment() == Product::PAYMENT_CREDIT_CHARGED;
  // Comes before Deliver, so credits that the product itself brings aren't there yet when its
  // price is taken.
  assets.Pay({onlyBought ? ::Home::GetBulletGacha::PAYMENT_CREDIT_CHARGED : ::Home::GetBulletGacha::PAYMENT_CREDIT,
              row->price()},
             request.bill());
  for (const auto& benefit : Deliver(call.site, assets, book, *row)) *answer.add_benefit() = benefit;
  *answer.mutable_reward() = assets.Totals();
  // Saved only at the end, so a refusal further up stores neither. Spending isn't raised, as the
  // monthly limit is in yen and this price in credits.
  book.Save();
  assets.Save();
}

// Registers the calls when the program starts; Service gathers them with Domain::Collect. A new
// call of the shop has to be added here.
const Domain shop([](Handlers& handlers) {
  handlers.Add(Access::Player, GetProduct);
  handlers.Add(Access::Player, SetPurchaseAge);
  handlers.Add(Access::Player, GetPurchaseTicket);
  handlers.Add(Access::Player, CancelPurchaseTicket);
  handlers.Add(Access::Player, VerifyPurchaseReceipt);
  handlers.Add(Access::Player, BuyNonIapProduct);
});

}  // namespace
}  // namespace Qel::Serving
