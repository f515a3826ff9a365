#pragma once

#include <string>

#include "online/masterdata/texts/ParamTextCatalog.h"
#include "proto/tables/KeyHash.h"
#include "proto/tables/ParamText.pb.h"
#include "tests/proto/ReadRecord.h"

// For tests that need a few rows or texts and no server.
namespace Qel {

// Each row is written in protobuf's text form: "id: 1 type: 2".
template <class Store>
std::string StoreOf(std::initializer_list<std::string> rows) {
  Store store;
  for (const std::string& row : rows) *store.add_items() = ReadRecord<typename Catalog<Store>::Item>(row);
  return store.SerializeAsString();
}

template <class Store>
void GiveRows(Catalog<Store>& catalogue, std::initializer_list<std::string> rows) {
  catalogue.Accept(AsBytes(StoreOf<Store>(rows)));
}

inline void GiveTexts(TextType type, std::initializer_list<std::pair<std::string_view, std::string>> texts) {
  ::ParamText::Store store;
  for (const auto& [key, text] : texts) {
    ::ParamText::Item& row = *store.add_items();
    row.set_hashkey(KeyHash(key));
    row.set_text(text);
  }
  ParamTextCatalog::I()->GetIParam(type)->Accept(AsBytes(store.SerializeAsString()));
}

}  // namespace Qel
