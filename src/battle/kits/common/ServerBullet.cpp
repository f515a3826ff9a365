/*
 * Builds the record that clients receive for a spawned object, and reaches the battle server
 * through a player.
 */
#include "battle/kits/common/ServerBullet.h"

#include "battle/player/roles/PlayerServer.h"
#include "battle/settings/BattleParamSettings.h"

namespace Qel {

Packet::Shared<Packet::BulletSync> ServerBulletBase::CreateSyncPacket() {
  if (isDestroyed) return {};
  return sync.Refill([this](Packet::BulletSync& record) {
    record.type = type;
    record.objectId = GetObjectId();
    record.ownerId = ownerId;
    record.state = StateNumber();
    record.position = Packet::Pack(object->Position());
    record.rotation = Packet::Pack(ToEuler(object->Rotation()));
    // Runs last, when the common fields are already filled in, so a kind can build on them or
    // replace them.
    WriteRecord(record);
  });
}

float ServerBulletBase::EndingTime() const { return BattleParams().environment.endSyncTime; }

BattleServer& ServerOf(const PlayerShared& serverPlayer) {
  // The cast throws std::bad_cast for a player that is not a PlayerServer.
  return *dynamic_cast<const PlayerServer&>(serverPlayer).battleServer;
}

}  // namespace Qel
