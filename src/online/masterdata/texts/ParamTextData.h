#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "online/masterdata/Catalog.h"
#include "online/masterdata/texts/ParamLanguage.h"
#include "online/masterdata/texts/TextType.h"

namespace Qel {

// The texts of one type in one language. The ParamTextCatalog owns it. All languages share one local copy.
class ParamTextData final : public Catalog<::ParamText::Store> {
 public:
  ParamTextData(TextType type, ParamLanguage language);

  const std::string* FindText(int32_t key) const {
    const auto found = textMap.find(key);
    return found == textMap.end() ? nullptr : found->second;
  }

 private:
  void OnResetItems() override;

  std::unordered_map<int32_t, const std::string*> textMap;
};

}  // namespace Qel
