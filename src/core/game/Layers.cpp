#include "core/game/Layers.h"

namespace Qel::Game {
namespace {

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

}  // namespace
}  // namespace Qel::Game
