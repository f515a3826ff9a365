/*
 * Names the fields of the special skill records to the visitor, and looks a record up by its name.
 * The lookup goes through the settings that the GameManager holds, so these must be in place
 * before the first call.
 */
#include "battle/weapons/SpecialSkillSettings.h"

#include "engine/assets/AssetReader.h"
#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {

namespace {
const ServedSettings<SpecialSkillSettings> specialSkillSettings("Weapon/SpecialSkillSettings");
}

void SpecialSkillBase::Fields(FieldVisitor& f) {
  f("requiredPower", requiredPower);
  f("attachToPlayer", attachToPlayer);
  f("hitSePath", hitSePath);
}

void SpecialSkillSettings::Skill::Fields(FieldVisitor& f) {
  f("skillId", skillId);
  f("param", param);
}

void SpecialSkillSettings::Fields(FieldVisitor& f) { f("records", records); }

const SpecialSkillBase& SpecialSkillSettings::Record(std::string_view name) {
  for (const AssetRef<Asset>& asset : GameManager::I()->Settings<SpecialSkillSettings>()->records->assets) {
    // The folder holds plain assets, so one of another type casts to null and is passed over, even
    // if its name matches.
    const auto* record = dynamic_cast<const SpecialSkillBase*>(asset.Get());
    if (record && record->Name() == name) return *record;
  }
  throw std::out_of_range(fmt::format("there is no special skill record \"{}\"", name));
}

}  // namespace Qel
