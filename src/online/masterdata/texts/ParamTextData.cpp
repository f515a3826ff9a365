/*
 * Indexes the rows of a text catalogue by the hash of their key. OnResetItems rebuilds the index
 * from the row list, and FindText answers from it. The index points into the rows, so it must be
 * rebuilt whenever they are replaced.
 */
#include "online/masterdata/texts/ParamTextData.h"

#include <cctype>

#include "engine/base/EnumName.h"
#include "engine/base/Log.h"
#include "proto/tables/ParamText.pb.h"

namespace Qel {
namespace {

std::string CatalogueName(TextType type, ParamLanguage language) {
  std::string name = fmt::format("{}_", NameOf(type));
  for (const char letter : NameOf(language)) name += static_cast<char>(std::tolower(letter));
  return name;
}

}  // namespace

ParamTextData::ParamTextData(TextType type, ParamLanguage language)
    : Catalog(CatalogueName(type, language), std::string(NameOf(type))) {}

void ParamTextData::OnResetItems() {
  textMap.clear();
  textMap.reserve(List().size());
  for (const Item* row : List()) {
    // emplace leaves an existing entry alone, so the first row with a key wins and later ones are
    // only logged.
    if (!textMap.emplace(row->hashkey(), &row->text()).second) {
      Log::Warning("Duplicate keys.: key={}, text={}", row->hashkey(), row->text());
    }
  }
}

}  // namespace Qel
