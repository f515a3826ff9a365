#pragma once

#include <map>
#include <string>

#include "engine/format/Format.h"
#include "proto/tables/KeyHash.h"
#include "tools/homeserver/Handlers.h"

namespace Qel::Serving {

// The texts of one type, in the server's language. What only the server sends is in TextServer.
class Texts {
 public:
  explicit Texts(const Site& site, std::string_view type = "TextServer");

  // Empty if there is none.
  std::string Get(int32_t keyHash) const {
    const auto text = texts.find(keyHash);
    return text == texts.end() ? std::string() : text->second;
  }
  template <class... Arguments>
  std::string Get(int32_t keyHash, const Arguments&... arguments) const {
    return Format(Get(keyHash), arguments...);
  }
  template <class... Arguments>
  std::string Get(std::string_view key, const Arguments&... arguments) const {
    return Get(KeyHash(key), arguments...);
  }

 private:
  std::map<int32_t, std::string> texts;
};

}  // namespace Qel::Serving
