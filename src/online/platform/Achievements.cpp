/*
 * Binds the achievement table and its rows to the names of their stored fields, and registers the
 * table as settings; a changed name would no longer match existing data.
 */
#include "online/platform/Achievements.h"

#include "engine/assets/Settings.h"

namespace Qel::Achievements {
namespace {

const RegisteredSettings<AchievementSettings> registered;

}  // namespace

void AchievementData::Fields(FieldVisitor& f) {
  f("AchievementId", achievementId);
  f("IosId", iosId);
  f("AndroidId", androidId);
  f("Type", type);
  f("TargetId", targetId);
}

void AchievementSettings::Fields(FieldVisitor& f) { f("Achievements", achievements); }

}  // namespace Qel::Achievements
