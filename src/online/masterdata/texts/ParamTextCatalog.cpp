#include "online/masterdata/texts/ParamTextCatalog.h"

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

}  // namespace Qel
