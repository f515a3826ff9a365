/*
 * Passes questions about aim on to the battle HUD. Each one goes through HudOf, which finds a HUD
 * only for a local player with a cockpit; for others the answer is empty.
 */
#include "battle/player/Reticle.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/player/PlayerShared.h"

namespace Qel::Reticle {

namespace {

const UIBattleHUD* HudOf(const PlayerShared& player) {
  return player.cockpit && player.IsLocalPlayer() ? player.cockpit->uiBattleHud.Get() : nullptr;
}

}  // namespace

Ref<AimTarget> Target(const PlayerShared& player) {
  const UIBattleHUD* hud = HudOf(player);
  return hud ? hud->GetReticleAttackTarget() : nullptr;
}

Ref<AimTarget> PreferredTarget(const PlayerShared& player) {
  const UIBattleHUD* hud = HudOf(player);
  // Without a target held by the auto-aim, this falls back to the reticle, which may be empty too.
  return hud && hud->GetAutoAim().Current() ? hud->GetAutoAim().Current() : Target(player);
}

std::optional<Vec3> LookAtPosition(const PlayerShared& player, float range) {
  const UIBattleHUD* hud = HudOf(player);
  return hud ? hud->GetReticleLookAtPosition(range) : std::nullopt;
}

}  // namespace Qel::Reticle
