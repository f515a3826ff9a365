// Following the viewed player, in the ways that the playing and the watching cockpit share.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/CameraEffect.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/drones/DroneShared.h"
#include "battle/hud/deck/UIBattleDeck.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/weapons/Weapon.h"
#include "engine/gpu/Gpu.h"
#include "render/cameras/VirtualCameraController.h"
#include "render/effects/FxTint.h"
#include "render/scene/SeeThrough.h"

namespace Qel {

// Unregistering first takes this cockpit's listeners off the previous player, so after a switch
// from one player to another the old one no longer reports here. On the first call targetPlayer is
// empty and that step does nothing.
void Cockpit::RegisterPlayer(Ref<PlayerShared> target) {
  UnregisterPlayer();
  targetPlayer = target;
  if (seeThrough) {
    seeThrough->subject = target->object;
    // Resolves a scene object to the figure it belongs to. A drone, or a thing beneath an FxTint,
    // gives null even though it has an AimTarget above it.
    seeThrough->figureOf = [](const SceneObject& thing) -> Ref<SceneObject> {
      const Ref<AimTarget> figure = thing.GetInParents<AimTarget>();
      return figure && !figure.As<DroneShared>() && !thing.GetInParents<FxTint>() ? figure->object : nullptr;
    };
  }
  // The states of the viewer's own player change it later; those of a watched player don't.
  Gpu::I()->globals.Set("_ObstacleDitherThreshold", BattleParams().common.seeThroughDistance);
  // Both calls read targetPlayer, so they must come after it has been assigned.
  TrackTargetPlayer();
  AttachGroundEffects();

  target->onDamageFromEnemy.Add(this, &Cockpit::OnPlayerDamage);
  target->flag.isCrouch.ValueChanged.Add(this, &Cockpit::OnPlayerCrouch);
  target->status.currentWeaponIndex.ValueChanged.Add(this, &Cockpit::OnChangedPlayerWeapon);
  target->onStateChanged.Add(this, &Cockpit::OnChangedPlayerState);
  // The listener above reports later changes of the weapon, so the one already in hand is applied
  // by hand.
  OnChangedPlayerWeapon();

  for (const Ref<PlayerClient>& player : battle->battleClient->players) {
    player->OnChangeCockpitTargetPlayer();
  }
  // The outline reasons were gathered for the previous player. They are dropped, and the flag asks
  // for new ones.
  outlineDisplayInfos.clear();
  isNeedUpdateOutlineNextUpdate = true;
}

// Removes the listeners but leaves targetPlayer set, so code that runs between two registrations
// still finds the old player.
void Cockpit::UnregisterPlayer() {
  if (!targetPlayer) return;
  targetPlayer->onDamageFromEnemy.Remove(this);
  targetPlayer->flag.isCrouch.ValueChanged.Remove(this);
  targetPlayer->status.currentWeaponIndex.ValueChanged.Remove(this);
  targetPlayer->status.gold.ValueChangedWithPrevious.Remove(this);
  targetPlayer->onStateChanged.Remove(this);
}

void Cockpit::OnChangedPlayerWeapon() {
  const Ref<Weapon> weapon = targetPlayer->status.CurrentWeapon();
  if (!weapon || !cameraEffect) return;
  // The attack effect is tied to the camera that this player's aim action names, so it depends on
  // the player as well as on the weapon.
  const std::string& aimCamera = targetPlayer->actionSettings->GetActionByState(PlayerStateId::Aim).camera;
  cameraEffect->SetAttackEffect(weapon->Data().attackCameraEffect, VirtualCameraController::Named(aimCamera), this);
}

void Cockpit::OnPlayerDamage(PlayerShared& damager, const AttackParam* attack) {
  ShowDamageDirection(damager, attack);
  // An attack may be null, in which case the default effect is requested.
  if (cameraEffect) cameraEffect->RequestDamage(attack ? attack->effectType : DamageEffectType::Default);
}

}  // namespace Qel
