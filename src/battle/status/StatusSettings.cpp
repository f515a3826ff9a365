/*
 * Finds how a status effect kind or a used card appears, in two tables registered here under their
 * settings paths. Both lookups scan the table GameManager holds at that moment and return a
 * pointer into its vector, which is good only while that vector stays unchanged. The Fields
 * functions tie each member to its name for the visitor.
 */
#include "battle/status/StatusSettings.h"

#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {

namespace {
const ServedSettings<StatusEffectSettings> servedStatusEffects("Skill/StatusEffectSettings");
const ServedSettings<CardSettings> servedCards("Skill/CardSettings");
}  // namespace

const StatusEffectSettings::Entry* StatusEffectSettings::GetDataById(Game::Skill::Id id) {
  const std::vector<Entry>& entries = GameManager::I()->Settings<StatusEffectSettings>()->datas;
  const auto found = std::ranges::find(entries, id, &Entry::id);
  return found == entries.end() ? nullptr : &*found;
}

// With ids {3, 5} in the first entry and {5, 7} in the second, 5 gives the first.
const CardSettings::Entry* CardSettings::GetById(int32_t bulletId) {
  for (const Entry& entry : GameManager::I()->Settings<CardSettings>()->cards) {
    if (std::ranges::count(entry.ids, bulletId) > 0) return &entry;
  }
  return nullptr;
}

void StatusEffectSettings::Entry::Fields(FieldVisitor& f) {
  f("id", id);
  f("fx", fx);
  f("blastFxPath", blastFxPath);
  f("sePath", sePath);
  f("loopSePath", loopSePath);
  f("isSoundForLocalPlayerOnly", isSoundForLocalPlayerOnly);
}

void StatusEffectSettings::Fields(FieldVisitor& f) { f("datas", datas); }

void CardSettings::Entry::Fields(FieldVisitor& f) {
  f("ids", ids);
  f("fx", fx);
}

void CardSettings::Fields(FieldVisitor& f) { f("cards", cards); }

}  // namespace Qel
