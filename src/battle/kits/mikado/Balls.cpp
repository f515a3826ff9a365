/*
 * Keeps the rings in step with the states of their balls: a ball enters its owner's ring when it
 * starts to wait and leaves when it stops. A ring is a fixed set of slots that are filled round
 * and round, so a new ball in a full ring pushes out the oldest one.
 */
#include "battle/kits/mikado/Balls.h"

#include "battle/weapons/GangSkill.h"

namespace Qel {

void BulletExplosionBallShared::UpdateRing(const Bullet& self, BallState state, BallState previous) {
  const Ref<PlayerShared> owner = self.Owner();
  ChargedBallRing* ring = owner ? ChargedBallRing::Of(*owner, source) : nullptr;
  if (!ring || IsWaiting(state) == IsWaiting(previous)) return;
  IsWaiting(state) ? ring->RegisterChargedBallInfo(*this) : ring->UnregisterChargedBallInfo(*this);
}

ChargedBallRing* ChargedBallRing::Of(const PlayerShared& player, BallSource source) {
  if (source == BallSource::Weapon) return dynamic_cast<ChargedBallRing*>(player.status.CurrentWeapon().Get());
  return dynamic_cast<ChargedBallRing*>(player.status.gangSkill.Get());
}

void ChargedBallRing::RegisterChargedBallInfo(BulletExplosionBallShared& ball) {
  if (chargedBallInfos.empty()) return;
  const Ref<BulletExplosionBallShared> oldest = std::exchange(chargedBallInfos[curChargedBallIndex], &ball);
  curChargedBallIndex = (curChargedBallIndex + 1) % chargedBallInfos.size();
  // The slot already holds the new ball, so when the old one unregisters during its timeout, it
  // clears nothing of the newcomer's.
  if (oldest) oldest->SetTimeout();
}

void ChargedBallRing::UnregisterChargedBallInfo(const BulletExplosionBallShared& ball) {
  for (Ref<BulletExplosionBallShared>& slot : chargedBallInfos) {
    if (slot.Get() == &ball) slot = nullptr;
  }
}

bool ChargedBallRing::HasChargeBall() const {
  return std::ranges::any_of(chargedBallInfos, [](const Ref<BulletExplosionBallShared>& slot) { return bool(slot); });
}

Ref<BulletExplosionBallShared> ChargedBallRing::LastChargeBall() const {
  const size_t count = chargedBallInfos.size();
  // With 3 slots and the next index at 0, (0 + 3 - 1) % 3 gives slot 2. Adding the count first
  // keeps the unsigned index from wrapping below zero.
  return count > 0 ? chargedBallInfos[(curChargedBallIndex + count - 1) % count] : nullptr;
}

}  // namespace Qel
