/*
 * Keeps a table of sales and serves the game's requests on it. One call of Trade goes through
 * three steps in order: it records a new order, marks an earlier sale as confirmed, and lists what
 * that customer has not confirmed. The answer to an order therefore contains its receipt already,
 * and a sale comes back in each answer until it is confirmed.
 */
#include "tools/homeserver/AppStore.h"

namespace Qel::Serving {
namespace {

constexpr size_t LongestText = 200;

// The size counts bytes, so a text in a script of several bytes a character reaches the limit
// sooner.
bool IsText(std::string_view text) { return !text.empty() && text.size() <= LongestText; }

::AppStore::Sale SaleOf(const Database::Row& row) {
  ::AppStore::Sale sale;
  // The columns are read by position, so both queries have to select these four in this order.
  sale.set_transactionid(row.Bytes(0));
  sale.set_productcode(row.Bytes(1));
  sale.set_ticket(row.Bytes(2));
  sale.set_receipt(row.Bytes(3));
  return sale;
}

}  // namespace

Answer AppStore::Trade(Store& store, const Question& question) {
  if (question.headers.contains("origin")) return {.status = Answer::Forbidden};  // the request comes from a web page
  ::AppStore::Request request;
  if (!request.ParseFromString(question.body) || !IsText(request.customer())) return {.status = Answer::BadRequest};

  if (const ::AppStore::Sale& order = request.order(); request.has_order()) {
    if (!IsText(order.productcode()) || !IsText(order.ticket())) return {.status = Answer::BadRequest};
    // A ticket that was used already is that same order, whose answer was lost.
    store.Tables().Run(
        "INSERT OR IGNORE INTO sales (transaction_id, customer, product, ticket, receipt) VALUES (?, ?, ?, ?, ?)",
        {NewSecret(), request.customer(), order.productcode(), order.ticket(), NewSecret()});
  }
  // The customer is part of the condition, so nobody confirms another's sale. A repeated
  // confirmation changes nothing.
  store.Tables().Run("UPDATE sales SET confirmed = 1 WHERE transaction_id = ? AND customer = ?",
                     {request.confirmedtransactionid(), request.customer()});

  ::AppStore::Answer answer;
  for (const Database::Row& row : store.Tables().Run("SELECT transaction_id, product, ticket, receipt FROM sales WHERE "
                                                     "customer = ? AND confirmed = 0 ORDER BY id",
                                                     {request.customer()}))
    *answer.add_unconfirmed() = SaleOf(row);
  return {.body = answer.SerializeAsString()};
}

std::optional<::AppStore::Sale> AppStore::Verify(Store& store, std::string_view transactionId,
                                                 std::string_view receipt) {
  // Both values have to match. A confirmed sale is found as well, so a result doesn't tell whether
  // the goods were handed out before.
  const auto rows = store.Tables().Run(
      "SELECT transaction_id, product, ticket, receipt FROM sales WHERE transaction_id = ? AND receipt = ?",
      {transactionId, receipt});
  return rows.empty() ? std::nullopt : std::optional(SaleOf(rows[0]));
}

}  // namespace Qel::Serving
