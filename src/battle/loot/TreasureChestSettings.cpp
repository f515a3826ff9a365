#include "battle/loot/TreasureChestSettings.h"

#include "engine/fields/Fields.h"

namespace Qel {

namespace {
const RegisteredSettings<TreasureChestSettings> treasureChestSettingsClass;
}

const TreasureChestSettings::Data& TreasureChestSettings::Of(TreasureChestType type) const {
  const auto found = std::ranges::find(datas, type, &Data::typeId);
  if (found == datas.end()) throw std::out_of_range(fmt::format("there is no chest of the kind {}", int(type)));
  return *found;
}

//FIELDS loot/TreasureChestSettings.h

}  // namespace Qel
