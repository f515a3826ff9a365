#include "tools/homeserver/Rows.h"

#include "proto/tables/ParamAll.pb.h"
#include "proto/tables/ParamText.pb.h"

namespace Qel::Serving {

::ParamAll::Item Tuning(const Site& site, std::string_view name) {
  const auto rows = Rows<::ParamAll::Store>(site);
  const auto row = std::ranges::find(rows, name, &::ParamAll::Item::name);
  if (row == rows.end()) throw Refusal(::enm::ERROR_DB_INCONSISTENCY, fmt::format("the master data has no {}", name));
  return *row;
}

std::string TextOf(const Site& site, int32_t keyHash) {
  const auto table = ReadTableFile(site.masterData, "TextServer_" + site.language);
  if (!table) return {};
  const auto& texts = static_cast<const ::ParamText::Store&>(*table).items();
  const auto text = std::ranges::find(texts, keyHash, &::ParamText::Item::hashkey);
  return text == texts.end() ? std::string() : text->text();
}

}  // namespace Qel::Serving
