#include "battle/settings/BattleParamSettings.h"

#include "engine/base/Random.h"
#include "engine/fields/Fields.h"
#include "shell/GameManager.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {

namespace {
const ServedSettings<BattleParamSettings> servedBattleParams("System/BattleParamSettings");
}

// Every player asks many times a frame, so the look-up is done once for each load.
const BattleParamSettings& BattleParamSettings::Current() {
  static Ref<BattleParamSettings> current;
  if (!current) current = GameManager::I()->Settings<BattleParamSettings>().Get();
  return *current;
}

Vec3 BattleParamSettings::GoldThrow::DrawVelocity(float yaw) const {
  Random& random = Random::Shared();
  const float pitch = random.Range(pitchMin, pitchMax);
  return FromEuler({pitch, yaw + random.Range(-yawRange / 2, yawRange / 2), 0}) * Axis::Forward * force;
}

//FIELDS settings/BattleParamSettings.h

}  // namespace Qel
