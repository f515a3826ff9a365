/*
 * Keeps a slot for each text type and fills it on demand. An empty slot means that nobody has
 * asked for the type, which is what ReportForgotten goes by; a filled one may still lack its rows.
 * TextType::Count has no slot, so at() throws for it.
 */
#include "online/masterdata/texts/ParamTextCatalog.h"

#include "engine/base/EnumName.h"
#include "engine/base/Log.h"
#include "online/masterdata/MasterConfig.h"

namespace Qel {

Ref<ParamBase> ParamTextCatalog::GetIParam(TextType type) {
  Own<ParamTextData>& texts = catalogues.at(static_cast<size_t>(type));
  if (!texts) texts = MakeOwn<ParamTextData>(type, MasterConfig::Language());
  return texts.Get();
}

bool ParamTextCatalog::IsLoaded(TextType type) const {
  const Own<ParamTextData>& texts = catalogues.at(static_cast<size_t>(type));
  return texts && texts->IsLoaded();
}

void ParamTextCatalog::ReportForgotten(TextType type) {
  const bool hasTexts = std::ranges::any_of(catalogues, [](const auto& texts) { return texts && texts->IsLoaded(); });
  // Once the slot is filled, a miss means an unknown key or a load that hasn't ended, and neither
  // is a forgotten type.
  if (!hasTexts || catalogues.at(static_cast<size_t>(type))) return;
  // Marks the type and tells whether it was marked before, so a caption that is read in every
  // frame logs only once.
  if (std::exchange(isReported.at(static_cast<size_t>(type)), true)) return;
  Log::Error("{} was not loaded: list it among the screen's master data", NameOf(type));
}

}  // namespace Qel
