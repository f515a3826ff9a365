#pragma once

#include <vector>

#include "proto/enumeration.pb.h"
#include "tools/homeserver/Handlers.h"
#include "tools/homeserver/TableFile.h"

namespace Qel::Serving {

// The rows of a table of the master data. Refuses the call if there are none.
template <class Table>
auto Rows(const Site& site) {
  const std::string& name = Table::descriptor()->file()->package();
  const auto table = ReadTableFile(site.masterData, name);
  const auto& rows = (table ? static_cast<const Table&>(*table) : Table::default_instance()).items();
  if (rows.empty()) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, "the master data has no " + name);
  return std::vector(rows.begin(), rows.end());
}

}  // namespace Qel::Serving
