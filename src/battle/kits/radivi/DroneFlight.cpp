/*
 * Moves, turns and outlines drones that fly as bullets. On the server FlyDrone takes a step
 * towards a point and then picks up the gold in reach of the new position; on a client
 * FollowDroneRecord eases the object towards the position that was last received.
 */
#include "battle/kits/radivi/DroneFlight.h"

#include "battle/kits/common/Flight.h"
#include "battle/loot/Item.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/server/BattleServer.h"
#include "battle/settings/BattleParamSettings.h"
#include "core/helpers/Vectors.h"
#include "engine/render/MeshRenderer.h"
#include "render/outline/OutlineController.h"

namespace Qel {

namespace {

void FetchGold(const Bullet& drone, const PlayerServer& owner) {
  const float reach = BattleParams().common.goldPickDistance;
  for (const Ref<ItemServer>& item : drone.battleServer->items) {
    // An item in any other state is left alone, and the pick-up is made in the owner's name.
    const bool isFree = item->GetState() == ItemState::Init || item->GetState() == ItemState::CanGet;
    if (isFree && IsDistanceLess(item->object->Position(), drone.object->Position(), reach) && item->CanPickUp(owner))
      item->Pickup(drone.ownerId, drone.GetObjectId());
  }
}

}  // namespace

void FlyDrone(Bullet& drone, const Vec3& destination, float speed, float deltaTime) {
  // Faster than a player runs, or it would trail behind a moving point for ever.
  constexpr float LeastSpeed = 8;
  const Vec3 from = drone.object->Position();
  // At a speed of 2, a drone 10 units away moves at 20 units a second; from 4 units on, the least
  // speed of 8 takes over.
  const float stride = std::max(glm::distance(from, destination) * speed, LeastSpeed) * deltaTime;
  drone.object->SetPosition(MoveTowards(from, destination, stride));
  // Without its owner the drone still flies, but picks up nothing.
  if (const Ref<PlayerServer> owner = drone.battleServer->GetPlayer(drone.ownerId)) FetchGold(drone, *owner);
}

void FollowDroneRecord(Bullet& drone, const Vec3& syncPosition, float deltaTime) {
  constexpr float LeastWayToTurn = 0.15f;
  SceneObject& body = *drone.object;
  const float share = FollowShare(deltaTime);
  const Vec3 way = ProjectOnPlane(syncPosition - body.Position(), Axis::Up);
  // Height is left out, so the drone turns towards a level heading. A very short way gives no
  // steady direction, so it then keeps the heading it has.
  if (glm::length(way) > LeastWayToTurn) body.SetRotation(Slerp(body.Rotation(), LookRotation(way), share));
  body.SetPosition(Lerp(body.Position(), syncPosition, share));
}

void OutlineDrone(const Bullet& drone) {
  const Ref<PlayerShared> owner = drone.Owner();
  OutlineController* outlines = owner ? owner->ActorOutlineController() : nullptr;
  if (!outlines) return;
  const auto parts = drone.object->GetAllInChildren<MeshRenderer>();
  const std::vector<Ref<Renderer>> renderers(parts.begin(), parts.end());
  const BattleParamSettings::Common& look = BattleParams().common;
  const Color& color = owner->IsCockpitTargetPlayerTeamMember() ? look.outlineColorFriend : look.outlineColorOtherTeam;
  outlines->AddRenderers(renderers, color, look.outlineScaleOtherTeam, /*isBlink=*/false, /*isUpdateImmediately=*/true);
}

}  // namespace Qel
