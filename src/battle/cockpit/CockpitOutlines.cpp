// Which players, drones and chests the viewer sees outlined.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/weapons/Weapon.h"
#include "engine/frame/Time.h"
#include "render/outline/OutlineController.h"

namespace Qel {

// Keeps one outline record per object id and refreshes it from the viewed player's position and
// weapon. An existing record is returned as it is, so its timers and flags last between updates.
// UpdateOutline marks the chests in search range, then hands each record to its target, and the
// answers decide whether the renderers are updated. The greeting checks at the end tell which
// players stay unseen around the greeting.
OutlineDisplayInfo& Cockpit::GetOrAddOutlineDisplayInfo(int32_t objectId) {
  return outlineDisplayInfos.try_emplace(objectId, OutlineDisplayInfo{objectId}).first->second;
}

void Cockpit::UpdateOutline() {
  const BattleClient& client = *battle->battleClient;
  if (battle->rule && battle->rule->CanSearchEnemy()) {
    const float range = BattleParams().common.chestOutlineDistance;
    for (const Ref<TreasureChestClient>& chest : client.treasureChests) {
      if (chest->IsUnlocked()) continue;
      GetOrAddOutlineDisplayInfo(chest->GetObjectId()).isInTreasureChestSearchRange =
          glm::distance(chest->GetOwnerPosition(), targetPlayer->GetOwnerPosition()) <= range;
    }
  }

  if (!IsBattleResultStarted()) {
    const float weaponRange = GetTargetPlayerCurrentWeaponRange();
    for (auto& [objectId, info] : outlineDisplayInfos) {
      const Ref<AimTarget> target = client.GetObject<AimTarget>(objectId);
      // A record whose object is gone stays in the map and is passed over.
      if (!target) continue;
      // The time left stops at zero: 0.01 s with a frame of 0.02 s gives 0, not -0.01.
      info.forceVisibleDuration = std::max(info.forceVisibleDuration - Time::Delta(), 0.0f);
      info.isInWeaponRange = IsTargetInWeaponRange(*target, weaponRange);
      // Sight is tested only for targets in range, which spares the check for the others.
      info.isInWeaponSight = info.isInWeaponRange && IsTargetInWeaponSight(*target);
      // The |= still calls UpdateOutline on every target, and a request from one is not lost when
      // the next returns false.
      isNeedUpdateOutlineNextUpdate |= target->UpdateOutline(info);
    }
  }
  // The request is cleared as it is read, so one request leads to at most one renderer update.
  if (std::exchange(isNeedUpdateOutlineNextUpdate, false) && battle->outlineController) {
    battle->outlineController->UpdateRenderers();
  }
}

float Cockpit::GetTargetPlayerCurrentWeaponRange() const {
  const Ref<Weapon> weapon = targetPlayer ? targetPlayer->status.CurrentWeapon() : nullptr;
  // Comparing with NaN is false, so without a weapon no target is in range. A range of 0 would
  // still accept a target at distance 0.
  return weapon ? weapon->Range() : std::numeric_limits<float>::quiet_NaN();
}

bool Cockpit::IsOtherValidTarget(const AimTarget& target) const {
  return targetPlayer && target.GetObjectId() != targetPlayer->GetObjectId() && target.IsValidAimTarget();
}

bool Cockpit::IsTargetInWeaponRange(const AimTarget& target, float weaponRange) const {
  return IsOtherValidTarget(target) &&
         glm::distance(target.GetAimTargetPosition(), targetPlayer->GetOwnerPosition()) <= weaponRange;
}

bool Cockpit::IsTargetInWeaponSight(const AimTarget& target) const {
  return IsOtherValidTarget(target) && targetPlayer->IsTargetInsight(target, 360);
}

bool Cockpit::IsGreetingInvisiblePlayerAndGreeting(const PlayerShared& player) const {
  using enum TeamSurvivalProgress;
  // Without a rule the phase is Invalid, which matches none of the three below.
  const TeamSurvivalProgress progress = battle->rule ? battle->rule->TeamProgress() : Invalid;
  if (progress != Greeting && progress != GreetingAfter && progress != StartEvent) return false;
  return player.IsEnemy() || IsGreetingInvisiblePlayer(player);
}

bool Cockpit::IsGreetingInvisiblePlayer(const PlayerShared& player) const {
  // If the viewed player rides route 1, a player on route 2 is hidden and one on route 1 is not.
  return targetPlayer && player.busRouteIndex != targetPlayer->busRouteIndex;
}

}  // namespace Qel
