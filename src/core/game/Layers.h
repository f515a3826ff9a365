#pragma once

#include "engine/scene/Layers.h"

// The layers of the game. Templates name them as Layers.cpp does.
namespace Qel::Game {

inline constexpr int LayerDefault = Layers::Default;
inline constexpr int LayerFx = 1;
inline constexpr int LayerIgnoreRaycast = 2;
inline constexpr int LayerWater = 4;
inline constexpr int LayerUI = Layers::UI;
inline constexpr int LayerWeaponObstacle = 8;     // stops shots and what is thrown
inline constexpr int LayerCharacterObstacle = 9;  // ground and walls for feet, cameras and sight
inline constexpr int LayerPlayer = 10;
inline constexpr int LayerPlayerSearch = 11;
inline constexpr int LayerPlayerPush = 12;
inline constexpr int LayerPlayerHit = 13;        // hit boxes
inline constexpr int LayerPlayerSubCamera = 14;  // what the kill camera shows
inline constexpr int LayerBullet = 15;
inline constexpr int LayerBattleArea = 16;
inline constexpr int LayerItem = 17;
inline constexpr int LayerItemSearch = 18;
inline constexpr int LayerObjectServer = 19;
inline constexpr int LayerObjectClient = 20;

// Flat bodies have a world of their own, so they can borrow layers.
inline constexpr int Layer2DPhysics_00 = LayerDefault;
inline constexpr int Layer2DPhysics_01 = LayerUI;
inline constexpr int Layer2DPhysics_02 = LayerFx;  // meets no wall

}  // namespace Qel::Game
