/*
 * Copies the gathered key before its triggers are used up; in the other order the current key
 * would miss them.
 */
#include "battle/ai/PlayerIntelligence.h"

#include "battle/player/PlayerShared.h"

namespace Qel {

PlayerIntelligence::PlayerIntelligence(PlayerShared& owner) : owner(&owner) {}

void PlayerIntelligence::CreateKey() {
  owner->localCurrentKey = owner->localTempKey;
  owner->localTempKey.ClearOrUpdateTrigger(*owner);
}

}  // namespace Qel
