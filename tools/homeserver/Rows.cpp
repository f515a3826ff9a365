#include "tools/homeserver/Rows.h"

#include "proto/tables/ParamAll.pb.h"

namespace Qel::Serving {

::ParamAll::Item Tuning(const Site& site, std::string_view name) {
  const auto rows = Rows<::ParamAll::Store>(site);
  const auto row = std::ranges::find(rows, name, &::ParamAll::Item::name);
  if (row == rows.end()) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, fmt::format("the master data has no {}", name));
  return *row;
}

}  // namespace Qel::Serving
