/*
 * Packs a player's flags into one integer and back, and changes the gauges and velocities within
 * their limits. Most setters here write reactive values, so whoever listens to a gauge or flag
 * learns of the change from them.
 */
#include "battle/player/PlayerRecords.h"

#include "battle/protocol/values/PlayerFlags.h"
#include "battle/weapons/Weapon.h"
#include "core/helpers/Numbers.h"

namespace Qel {

namespace {
constexpr std::pair<PlayerFlag, ReactiveBool PlayerFlags::*> FlagBits[] = {
    {PlayerFlag::Invincible, &PlayerFlags::isInvincible},
    {PlayerFlag::Exit, &PlayerFlags::isExit},
    {PlayerFlag::Attack, &PlayerFlags::isAttack},
    {PlayerFlag::Flying, &PlayerFlags::isFlying},
    {PlayerFlag::Crouch, &PlayerFlags::isCrouch},
    {PlayerFlag::CanAttack, &PlayerFlags::isCanAttack},
    {PlayerFlag::Bot, &PlayerFlags::isBot},
    {PlayerFlag::GameOver, &PlayerFlags::isGameOver},
    {PlayerFlag::Invisible, &PlayerFlags::isInvisible},
    {PlayerFlag::ChangedGold, &PlayerFlags::isChangedGold},
};
}

int32_t PlayerFlags::ToInt32() const {
  int32_t bits = 0;
  for (const auto& [bit, field] : FlagBits) bits |= (this->*field).Value() ? static_cast<int32_t>(bit) : 0;
  return bits;
}

// Writes every listed flag: a bit that is missing turns its flag off.
void PlayerFlags::FromInt32(int32_t bits) {
  for (const auto& [bit, field] : FlagBits) (this->*field).SetValue(bits & static_cast<int32_t>(bit));
}

void PlayerStatus::AddGangSkillPower(float amount) {
  gangSkillPower.SetValue(std::min(gangSkillPowerMax, gangSkillPower.Value() + amount));
}

void PlayerStatus::AddStamina(float amount) {
  stamina.SetValue(std::min(float(maxStamina.Value()), stamina.Value() + amount));
}

Ref<Weapon> PlayerStatus::CurrentWeapon() const {
  // A negative index becomes a huge number here and fails the range test, as does any index into
  // an empty list.
  const size_t index = currentWeaponIndex.Value();
  return index < weapons.size() ? weapons[index].Get() : nullptr;
}

void PlayerStatus::ResetAllAutoStartTimeRate() {
  autoHealStartTime.SetRate(0);
  autoStaminaRepairStartTime.SetRate(0);
  autoGoldDropPowerDecreaseStartTime.SetRate(0);
}

void PlayerMotion::AddPush(const Vec3& force) {
  if (force == Vec3()) return;
  // A push of (3, 0, 0) onto (0, 0, 4) points along (0.6, 0, 0.8) and keeps the strength 4, which
  // gives (2.4, 0, 3.2).
  forceVelocity = Normalized(forceVelocity + force) * std::max(glm::length(force), glm::length(forceVelocity));
}

}  // namespace Qel
