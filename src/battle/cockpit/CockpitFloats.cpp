// The widgets that float over players, drones and chests.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/drones/DroneClient.h"
#include "battle/hud/floats/UIFloatPlayerStatus.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "proto/tables/BattleRank.pb.h"

namespace Qel {
namespace {

// Creates the widgets that float over targets and filters which damage numbers the viewer gets.
// The AddFloatUI overloads do nothing without uiFloatRoot or when HasFloatUI finds a widget for
// the target, and otherwise store the new one in floatWidgets. Enemy players and drones share
// AddEnemyStatus and pass their damage events on to it. Damage to players and drones meets in
// ShowDamageNumbers, while a single sign is moved to whoever leads.
constexpr int32_t GuideDispRankId = 201;  // below this rank, marks come with a hint
constexpr float DroneHalfHeight = 0.5f;

}  // namespace

bool Cockpit::IsBeginner() const {
  const auto* rank = BattleRankCatalog::I()->FindById(GuideDispRankId);
  // The bound is exclusive: if uppoint were 1000, a player with 999 points would get hints and one
  // with 1000 would not. Without the rank's row nobody counts as a beginner.
  return rank && battle->battleUserData.battlePoint < rank->uppoint();
}

bool Cockpit::HasFloatUI(const AimTarget& target) const {
  return std::ranges::any_of(floatWidgets,
                             [&](const auto& widget) { return widget && widget->TargetId() == target.GetObjectId(); });
}

void Cockpit::AddFloatUI(TreasureChestClient& treasureChest) {
  if (!uiFloatRoot || HasFloatUI(treasureChest)) return;
  const auto mark = uiFloatRoot->Add<UIFloatTreasureChest>("UI/Battle/UIFloatTreasureChest", this);
  mark->Setup(treasureChest);
  mark->ShowBeginnerGuide(IsBeginner());
  floatWidgets.push_back(mark);
}

void Cockpit::AddFloatUI(PlayerShared& player) {
  // Ids below 1 get no widget.
  if (!uiFloatRoot || player.GetObjectId() < 1 || HasFloatUI(player)) return;
  if (player.IsEnemy()) {
    const Ref<UIFloatWidget> status = AddEnemyStatus(player, player.CharacterSettings().height);
    player.onDamageFromEnemy.Add(status.Get(), [status](PlayerShared&, const AttackParam* attack) {
      // The event may carry no attack, and then there is no damage to pass on.
      if (attack) status->OnDamage(*attack);
    });
    return;
  }

  // A spectator who has played sees the twin, as the local player is gone.
  PlayerShared& shown = IsAudience() ? player : *battle->battleClient->GetPlayerOrLocalPlayer(player.GetObjectId());
  const auto status = uiFloatRoot->Add<UIFloatPlayerStatus>("UI/Battle/UIFloatPlayerStatus", this);
  status->Setup(shown);
  const auto badge = uiFloatRoot->Add<UIFloatPlayerBadge>("UI/Battle/UIFloatPlayerBadge", this);
  badge->Setup(shown);
  badge->ShowBeginnerGuide(IsBeginner());
  floatWidgets.insert(floatWidgets.end(), {status, badge});
}

void Cockpit::AddFloatUI(DroneClient& drone) {
  if (!uiFloatRoot || HasFloatUI(drone)) return;
  // The bar sits half a drone above the aim point: an aim offset of 1.0 gives a height of 1.5.
  const Ref<UIFloatWidget> status = AddEnemyStatus(drone, drone.GetAimTargetOffset().y + DroneHalfHeight);
  // The drone can be captured by reference because the handler hangs on that drone's own event.
  drone.onDamage.Add(status.Get(), [this, status, &drone](const AttackParam* attack) {
    if (!attack) return;
    status->OnDamage(*attack);
    // A spectator sees no numbers here.
    if (targetPlayer && targetPlayer->IsLocalPlayer()) ShowDamageNumbers(drone, *attack, attack->finalPower);
  });
}

Ref<UIFloatWidget> Cockpit::AddEnemyStatus(AimTarget& enemy, float height) {
  const auto status = uiFloatRoot->Add<UIFloatEnemyStatus>("UI/Battle/UIFloatEnemyStatus", this);
  status->Setup(enemy, height);
  floatWidgets.push_back(status);
  return status;
}

// The number for a player goes through DamageToShow with the health and the character's
// damageStopPoint, whereas a drone shows finalPower as it is.
void Cockpit::OnPlayerHurt(const PlayerShared& victim, const AttackParam& attack) const {
  ShowDamageNumbers(victim, attack,
                    DamageToShow(attack.finalPower, victim.status.hp.Value(), victim.status.maxHp.Value(),
                                 victim.CharacterSettings().damageStopPoint));
}

void Cockpit::ShowDamageNumbers(const AimTarget& victim, const AttackParam& attack, int32_t total) const {
  if (!uiFloatRoot || !targetPlayer) return;
  const int32_t viewedId = targetPlayer->GetObjectId();
  // The viewed player must be the victim or the attacker. For a viewed id of 7, hits from 7 on 9
  // and from 9 on 7 show, but one from 9 on 12 does not.
  if (victim.GetObjectId() != viewedId && attack.ownerObjectId != viewedId) return;
  UIFloatDamage::Spawn(*uiFloatRoot, victim, attack, total);
}

void Cockpit::ShowDamageDirection(const PlayerShared& victim, const AttackParam* attack) const {
  // Damage dealt to oneself has no direction to point at.
  if (!uiFloatRoot || !attack || attack->ownerObjectId == victim.GetObjectId()) return;
  const Ref<NetworkShared> attacker = battle->battleClient->GetObject<NetworkShared>(attack->ownerObjectId);
  if (attacker) UIBattleDamageDirection::Spawn(*uiFloatRoot, attacker->object, victim.object);
}

// uiFloatRoot must exist by now. UpdateUITopPlayer does nothing until this sign has been made.
void Cockpit::AddTopPlayerSign() {
  uiFloatPlayerTopPlayerSign = uiFloatRoot->Add<FollowTransform3DTo2D>("UI/Battle/UIFloatPlayerTopPlayerSign", this);
}

void Cockpit::UpdateUITopPlayer() {
  if (!uiFloatPlayerTopPlayerSign || !targetPlayer) return;
  const Ref<PlayerClient> top = battle->battleClient->topPlayer;
  FollowTransform3DTo2D& sign = *uiFloatPlayerTopPlayerSign;
  sign.shouldHide =
      !top || top->TeamId() == targetPlayer->TeamId() || top->IsKnockOut() || !battle->rule->IsShowBadge();
  // This return also protects the lines below, since top may be null when the sign is hidden. They
  // run on every update because the leader can change.
  if (sign.shouldHide) return;
  sign.worldPositionOffset = Axis::Up * top->CharacterSettings().height;
  sign.Setup(top->object);
}

}  // namespace Qel
