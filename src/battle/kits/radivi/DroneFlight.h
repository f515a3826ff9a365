#pragma once

#include "engine/base/Math.h"

// What Radivi's attacking drones have in common.
namespace Qel {

class Bullet;

// A drone strikes once it is within this share of its hit's radius.
inline constexpr float DroneEngageShare = 0.8f;

// On the server: covers the share `speed` of the way in a second, and fetches gold for its owner on its way.
void FlyDrone(Bullet& drone, const Vec3& destination, float speed, float deltaTime);
// On a client: follows the position of the last record, and looks where it goes.
void FollowDroneRecord(Bullet& drone, const Vec3& syncPosition, float deltaTime);

// Outlines a client's drone, for as long as it exists, in the colour that its owner's side has for the present viewer.
void OutlineDrone(const Bullet& drone);

}  // namespace Qel
