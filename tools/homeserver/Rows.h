#pragma once

#include <algorithm>
#include <optional>
#include <vector>

#include <fmt/format.h>

#include "proto/enumeration.pb.h"
#include "proto/tables/Forward.h"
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

template <class Table>
auto FindRow(const Site& site, int64_t id) {
  const auto rows = Rows<Table>(site);
  const auto row = std::ranges::find_if(rows, [id](const auto& one) { return one.id() == id; });
  return row == rows.end() ? std::nullopt : std::optional(*row);
}

// Refuses the call if there is none.
template <class Table>
auto RowOf(const Site& site, int64_t id) {
  const auto row = FindRow<Table>(site, id);
  if (row) return *row;
  throw Refusal(::enm::ERROR_DB_INCONSISTENCY, fmt::format("{} has no {}", Table::descriptor()->full_name(), id));
}

// Leaves out the entries of a list whose row is gone.
template <class Table, class Entry, class Id>
void KeepKnown(const Site& site, google::protobuf::RepeatedPtrField<Entry>& entries, Id (Entry::*id)() const) {
  const auto rows = Rows<Table>(site);
  for (auto entry = entries.begin(); entry != entries.end();) {
    const Id wanted = ((*entry).*id)();
    const bool isKnown = std::ranges::any_of(rows, [&](const auto& row) { return row.id() == wanted; });
    entry = isKnown ? std::next(entry) : entries.erase(entry);
  }
}

// A row of ParamAll, or of ParamClient. Refuses the call if there is none.
::ParamAll::Item Tuning(const Site& site, std::string_view name);
::ParamClient::Item ClientTuning(const Site& site, std::string_view name);

}  // namespace Qel::Serving
