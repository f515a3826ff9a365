#include "battle/protocol/link/PlayerUpdateBatcher.h"

#include <cmath>

#include "battle/protocol/link/ClientLink.h"
#include "engine/base/Finally.h"

namespace Qel::Packet {
namespace {

template <class... Vectors>
bool AreFinite(const Vectors&... vectors) {
  const auto isFinite = [](const auto& vector) { return std::isfinite(glm::dot(vector, vector)); };
  return (isFinite(Unpack(vectors)) && ...);
}

bool HasOnlyFiniteNumbers(const PlayerUpdate& update) {
  const KeyInput& key = update.key.OrDefault();
  return AreFinite(update.position, update.rotation, update.targetRotation, update.lookPointEulerAngles,
                   key.screenDirection, key.worldDirection, key.screenDirectionFlick, key.worldDirectionFlick,
                   key.targetRotation, key.attackRotation, key.cameraRotation) &&
         std::isfinite(key.screenDistance) && std::isfinite(key.actionRotationY);
}

}  // namespace

void PlayerUpdateBatcher::Add(const PlayerUpdate& update) {
  if (!HasOnlyFiniteNumbers(update)) return;  // the server would drop the whole batch for it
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
