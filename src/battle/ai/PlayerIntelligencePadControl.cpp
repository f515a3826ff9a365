#include "battle/ai/PlayerIntelligencePadControl.h"

#include "battle/player/PlayerShared.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/InputSettings.h"

namespace Qel {

void PlayerIntelligencePadControl::Update(float deltaTime) {
  if (!owner) return;
  KeyInput& key = owner->localTempKey;
  const Config::Input& settings = AccountManager::I()->config.input;
  key.boolAutoAttack = settings.isAutoAttack;
  key.boolAutoAttackAlways = settings.isAutoAttackAlways;

  const InputSettings::VirtualPad& tuning = InputSettings::Current().virtualPad;
  const float angle = DirectionAngle(key.screenDirection);
  key.isWalkBackward = angle >= tuning.walkBackwardInputDegree;
  key.isWalkSideward = angle >= tuning.walkSidewardInputDegree && !key.isWalkBackward;

  CreateKey();
  owner->UpdateStateIntel(deltaTime);
}

}  // namespace Qel
