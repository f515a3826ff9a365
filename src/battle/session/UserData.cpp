/*
 * Takes a non-empty game session id as the sign of GameLift.
 */
#include "battle/session/UserData.h"

namespace Qel::Battle {

bool UserData::IsUsingGameLift() const { return !gameSessionId.empty(); }

}  // namespace Qel::Battle
