/*
 * Settles around which object a viewer sees the world: its own or another.
 */
#include "battle/server/Viewer.h"

#include "battle/player/roles/PlayerServer.h"

namespace Qel {

int32_t Viewer::CenterObjectId() const {
  return player && referenceObjectId <= 0 ? player->GetObjectId() : std::max(0, referenceObjectId);
}

}  // namespace Qel
