/*
 * Defines, as static objects, the names of the game's layers and the matrix of which layer meets
 * which. The masks Ground and Objects are shared by several rows, so a change to either reaches
 * all of them.
 */
#include "core/game/Layers.h"

#include "engine/scene/LayerMatrix.h"

namespace Qel::Game {
namespace {

// Templates refer to layers by these strings, so renaming one means changing the templates too.
const NamedLayers names({
    {LayerFx, "TransparentFX"},
    {LayerIgnoreRaycast, "IgnoreRaycast"},
    {LayerWater, "Water"},
    {LayerWeaponObstacle, "Weapon Obstacle"},
    {LayerCharacterObstacle, "Character Obstacle"},
    {LayerPlayer, "Player"},
    {LayerPlayerSearch, "Player Search"},
    {LayerPlayerPush, "Player Push"},
    {LayerPlayerHit, "Player Hit"},
    {LayerPlayerSubCamera, "Player SubCamera"},
    {LayerBullet, "Bullet"},
    {LayerBattleArea, "Battle Area"},
    {LayerItem, "Item"},
    {LayerItemSearch, "Item Search"},
    {LayerObjectServer, "Object Server"},
    {LayerObjectClient, "Object Client"},
});

constexpr LayerMask Ground = LayerMask::Of(LayerDefault, LayerCharacterObstacle);
constexpr LayerMask Objects = LayerMask::Of(LayerObjectServer, LayerObjectClient);  // chests, barriers, the bus

// A pair may stand in one row only: Player names Default, but Default's row doesn't name Player.
// PlayerHit is named by no row but Bullet's, and PlayerPush meets only itself. Fx, Water and
// PlayerSubCamera appear nowhere.
const LayerMatrix matrix(
    {
        {LayerDefault, Ground | LayerMask::Of(LayerWeaponObstacle)},
        {LayerIgnoreRaycast, Ground},  // ragdolls and debris
        {LayerPlayer, Ground | Objects | LayerMask::Of(LayerPlayerSearch, LayerItemSearch, LayerBattleArea)},
        {LayerPlayerPush, LayerMask::Of(LayerPlayerPush)},
        {LayerPlayerSearch, Objects},
        {LayerBullet,
         Objects | LayerMask::Of(LayerDefault, LayerWeaponObstacle, LayerPlayer, LayerPlayerHit, LayerBullet)},
        {LayerItem, Ground | Objects | LayerMask::Of(LayerItemSearch)},
        {LayerObjectServer, Ground | LayerMask::Of(LayerObjectServer)},
        {LayerObjectClient, Ground | LayerMask::Of(LayerObjectClient)},
    },
    Objects | LayerMask::Of(LayerPlayer, LayerPlayerHit));

}  // namespace
}  // namespace Qel::Game
