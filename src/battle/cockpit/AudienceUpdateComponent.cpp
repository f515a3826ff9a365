#include "battle/cockpit/AudienceUpdateComponent.h"

#include "battle/client/BattleClient.h"
#include "battle/protocol/records/Notices.h"
#include "engine/frame/Time.h"

namespace Qel {

void AudienceUpdateComponent::Update(BattleClient& client, int32_t objectId, float deltaTime) {
  // The program's frames order the reports, since a revived player watches again from another cockpit.
  const Packet::AudienceUpdate update{int32_t(Time::FrameCount()), objectId};
  const bool hasChanged = std::exchange(lastObjectId, objectId) != objectId;
  sendingTimer += deltaTime;
  if (sendingTimer >= sendingInterval) {
    sendingTimer = 0;
    client.Link().Send(update);
  } else if (hasChanged) {
    // Twice, since a datagram may be lost and the next regular one is some time away.
    client.Link().Send(update);
    client.Link().Send(update);
  }
}

}  // namespace Qel
