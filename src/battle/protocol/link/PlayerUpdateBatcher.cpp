#include "battle/protocol/link/PlayerUpdateBatcher.h"

#include <cmath>

#include "battle/protocol/link/ClientLink.h"
#include "engine/base/Finally.h"

namespace Qel::Packet {

void PlayerUpdateBatcher::Add(const PlayerUpdate& update) {
  if (!update.HasOnlyFiniteNumbers()) return;  // the server would drop it
  if (previous && update.IsImmediateSendChange(*previous)) isUrgent = true;
  previous = update;
  pending.playerUpdates.push_back(previous);
}

void PlayerUpdateBatcher::Step(float deltaSeconds, ClientLink& link) {
  waitedSeconds += deltaSeconds;
  if (waitedSeconds < intervalSeconds && !isUrgent) return;
  waitedSeconds = 0;
  isUrgent = false;
  const Finally startAfresh([this] { pending.playerUpdates.clear(); });
  link.Send(pending);
}

}  // namespace Qel::Packet
