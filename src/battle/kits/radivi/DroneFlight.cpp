#include "battle/kits/radivi/DroneFlight.h"

#include "battle/kits/common/Flight.h"
#include "battle/loot/Item.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Vectors.h"

namespace Qel {

void FlyDrone(Bullet& drone, const Vec3& destination, float speed, float deltaTime) {
  // Faster than a player runs, or it would trail behind a moving point for ever.
  constexpr float LeastSpeed = 8;
  const Vec3 from = drone.object->Position();
  const float stride = std::max(glm::distance(from, destination) * speed, LeastSpeed) * deltaTime;
  const Vec3 position = MoveTowards(from, destination, stride);
  drone.object->SetPosition(position);

  const Ref<PlayerServer> owner = drone.battleServer->GetPlayer(drone.ownerId);
  if (!owner) return;
  const float reach = BattleParams().common.goldPickDistance;
  for (const Ref<ItemServer>& item : drone.battleServer->items) {
    if (item->GetState() != ItemState::Init && item->GetState() != ItemState::CanGet) continue;
    if (IsDistanceLess(item->object->Position(), position, reach) && item->CanPickUp(*owner)) {
      item->Pickup(drone.ownerId, drone.GetObjectId());
    }
  }
}

void FollowDroneRecord(Bullet& drone, const Vec3& syncPosition, float deltaTime) {
  constexpr float LeastWayToTurn = 0.15f;
  SceneObject& body = *drone.object;
  const float share = FollowShare(deltaTime);
  const Vec3 way = ProjectOnPlane(syncPosition - body.Position(), Axis::Up);
  if (glm::length(way) > LeastWayToTurn) body.SetRotation(Slerp(body.Rotation(), LookRotation(way), share));
  body.SetPosition(Lerp(body.Position(), syncPosition, share));
}

}  // namespace Qel
