#pragma once

#include "battle/kits/mikado/Balls.h"
#include "battle/player/roles/PlayerServer.h"

// Presses the keys of a server's player that nobody steers, as its client's updates would.
namespace Qel::OpponentMoves {

inline constexpr std::array AllGangs{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 501};

inline void EditKey(PlayerServer& player, auto edit) {
  edit(player.localTempKey);
  player.localCurrentKey = player.localTempKey;
}

// At rest there, with full stamina.
inline void Stand(PlayerServer& player, const Vec3& position, float yaw) {
  player.PlayerShared::SetStartPosition(position);
  player.SetStartRotation(FromEuler({0, yaw, 0}));
  player.status.AddStamina(float(player.status.maxStamina.Value()));
  EditKey(player, [yaw](KeyInput& key) { key.attackRotationY = key.actionRotationY = yaw; });
}

// `range` is what the key's `attackRotationX` holds. Mikado also gets a ball to set off.
inline void ChargeAction(PlayerServer& player, float range = 0.5f) {
  if (ChargedBallRing::Of(player, BallSource::Weapon)) {
    const Vec3 ahead = player.CenterPosition() + player.GetOwnerRotation() * Vec3(1.5f, 0, 4);
    BulletExplosionBallServer::CreateChargedBall(player, {.position = ahead});
  }
  EditKey(player, [range](KeyInput& key) {
    key.isInputGangAction = true;
    key.attackRotationX = range;
  });
}

inline void ReleaseAction(PlayerServer& player) {
  EditKey(player, [&player](KeyInput& key) {
    key.isInputGangAction = false;
    if (player.GetState() == PlayerStateId::GangActionCharging) ++key.gangActionRequestId;
  });
}

inline void UseSkill(PlayerServer& player) {
  player.status.gangSkillPower.SetValue(player.status.gangSkillPowerMax);
  EditKey(player, [](KeyInput& key) { ++key.gangSkillRequestId; });
}

}  // namespace Qel::OpponentMoves
