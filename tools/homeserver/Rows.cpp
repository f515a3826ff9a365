/*
 * Finds single parameters of the master data by name, with one template for both tables.
 */
#include "tools/homeserver/Rows.h"

#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ParamClient.pb.h"

namespace Qel::Serving {
namespace {

template <class Table>
auto RowNamed(const Site& site, std::string_view name) {
  // Rows returns a copy of the table that ends with this call, so the row has to be returned by
  // value.
  const auto rows = Rows<Table>(site);
  const auto row = std::ranges::find_if(rows, [name](const auto& one) { return one.name() == name; });
  if (row == rows.end()) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, fmt::format("the master data has no {}", name));
  return *row;
}

}  // namespace

::ParamAll::Item Tuning(const Site& site, std::string_view name) { return RowNamed<::ParamAll::Store>(site, name); }

::ParamClient::Item ClientTuning(const Site& site, std::string_view name) {
  return RowNamed<::ParamClient::Store>(site, name);
}

}  // namespace Qel::Serving
