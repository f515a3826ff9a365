#pragma once

#include <array>

#include "engine/object/Service.h"
#include "online/masterdata/texts/ParamTextData.h"

namespace Qel {

// Owns the text catalogues, one for each type. To only read a text, include "online/masterdata/texts/Texts.h".
class ParamTextCatalog final : public Service<ParamTextCatalog> {
 public:
  // GetIParam and Load make the catalogue on first use, in the language that is configured then. The others never do.
  Ref<ParamBase> GetIParam(TextType type);
  Task<> Load(TextType type, bool useCache) { return GetIParam(type)->Load(useCache); }

  bool IsLoaded(TextType type) const;
  // Logs an error, once for each type, if there are texts but nobody has asked for this type's: a screen has forgotten
  // to list it, and shows empty captions.
  void ReportForgotten(TextType type);
  const std::string* FindText(TextType type, int32_t key) const {
    const Own<ParamTextData>& texts = catalogues.at(static_cast<size_t>(type));
    return texts ? texts->FindText(key) : nullptr;
  }

 private:
  void OnDestroy() override { catalogues = {}; }

  std::array<Own<ParamTextData>, TextTypeCount> catalogues;
  std::array<bool, TextTypeCount> isReported{};
};

// One type's texts as a table to load: `LoadSet{TicketCatalog::I(), Texts(TextType::TextTicket)}`.
inline Ref<ParamBase> Texts(TextType type) { return ParamTextCatalog::I()->GetIParam(type); }

}  // namespace Qel
