#include "battle/weapons/WeaponData.h"

#include "engine/assets/AssetFolder.h"
#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {

namespace {
const ServedSettings<WeaponSettings> servedWeaponSettings("Weapon/WeaponSettings");
}

const Asset* WeaponSettings::Find(std::string_view name) {
  return GameManager::I()->Settings<WeaponSettings>()->records->FIND(name).Get();
}

void WeaponSettings::ThrowMissingRecord(std::string_view name) {
  throw std::out_of_range(fmt::format("there is no fitting weapon record \"{}\"", name));
}

//FIELDS weapons/WeaponData.h

}  // namespace Qel
