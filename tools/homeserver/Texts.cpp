/*
 * Fills the map once from the table for the type and the site's language; without that table, each
 * lookup gives an empty string.
 */
#include "tools/homeserver/Texts.h"

#include <fmt/format.h>

#include "proto/tables/ParamText.pb.h"
#include "tools/homeserver/TableFile.h"

namespace Qel::Serving {

Texts::Texts(const Site& site, std::string_view type) {
  const auto table = ReadTableFile(site.masterData, fmt::format("{}_{}", type, site.language));
  if (!table) return;
  for (const auto& row : static_cast<const ::ParamText::Store&>(*table).items()) texts[row.hashkey()] = row.text();
}

}  // namespace Qel::Serving
