/*
 * Turns what the pad or a bot asks for into triggers, and carries them over the network. A request
 * such as Dodge starts a timer, and ClearOrUpdateTrigger then derives the trigger from that timer
 * each frame. The gang action and the gang skill also raise a request number, which PlayerShared
 * compares with the number last executed. ToPacket sends the triggers but not their timers, and
 * FromPacket rebuilds a key from them.
 */
#include "battle/player/KeyInput.h"

#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/protocol/records/KeyInput.h"
#include "battle/protocol/values/KeyFlag.h"
#include "battle/weapons/Weapon.h"
#include "engine/frame/Time.h"

namespace Qel {

namespace {

// A request waits this long for a state that accepts it.
constexpr float TriggerSeconds = 0.35f;
constexpr float GangSkillReserveSeconds = 10;

// Both FromPacket and ToPacket walk this table, so a switch added here travels in both directions.
// One that isn't listed arrives as false.
constexpr std::pair<KeyFlag, bool KeyInput::*> KeyBits[] = {
    {KeyFlag::InputWalk, &KeyInput::isInputWalk},
    {KeyFlag::InputDash, &KeyInput::isInputDash},
    {KeyFlag::WalkBackward, &KeyInput::isWalkBackward},
    {KeyFlag::WalkSideward, &KeyInput::isWalkSideward},
    {KeyFlag::InputGangAction, &KeyInput::isInputGangAction},
    {KeyFlag::InputTouchReleasedOutside, &KeyInput::isInputTouchReleasedOutside},
    {KeyFlag::ReserveGangSkill, &KeyInput::reserveGangSkill},
    {KeyFlag::BusTakeOff, &KeyInput::trgBusTakeOff},
    {KeyFlag::Emotion, &KeyInput::trgEmotion},
    {KeyFlag::Reload, &KeyInput::trgReload},
    {KeyFlag::Turn, &KeyInput::trgTurn},
    {KeyFlag::DashGetOver, &KeyInput::trgDashGetOver},
    {KeyFlag::DashSliding, &KeyInput::trgDashSliding},
    {KeyFlag::DashClimb, &KeyInput::trgDashClimb},
    {KeyFlag::DashLongJump, &KeyInput::trgDashLongJump},
    {KeyFlag::Dodge, &KeyInput::trgDodge},
    {KeyFlag::LongTouch, &KeyInput::boolLongTouch},
    {KeyFlag::Aiming, &KeyInput::boolAiming},
    {KeyFlag::Attack, &KeyInput::boolAttack},
    {KeyFlag::Touch3D, &KeyInput::bool3DTouch},
    {KeyFlag::AutoAttack, &KeyInput::boolAutoAttack},
    {KeyFlag::AutoAttackAlways, &KeyInput::boolAutoAttackAlways},
    {KeyFlag::MeleeAttack, &KeyInput::boolMeleeAttack},
};

// Returns whether any time is left.
bool CountDown(float& seconds) {
  // The floor at zero ends the count cleanly. With frames of 0.1 s, 0.35 goes to 0.25, 0.15, 0.05
  // and 0, so a trigger holds for three counts and drops at the fourth.
  seconds = std::max(0.0f, seconds - Time::Delta());
  return seconds > 0;
}

// A key from the network may hold any finite number. An angle in the usual range is returned unchanged.
float WithinTwoTurns(float degrees) { return std::abs(degrees) <= 720 ? degrees : std::remainder(degrees, 360.0f); }

}  // namespace

// The result starts from the defaults, so its timers are zero. Calling ClearOrUpdateTrigger on
// such a key would drop its dodge, emotion, skill and card triggers at once.
KeyInput KeyInput::FromPacket(const Packet::KeyInput& packet) {
  constexpr float LongestDrag = 10000;  // further than a finger gets on any screen
  KeyInput key;
  key.screenDirection = Unpack(packet.screenDirection);
  key.screenDistance = std::clamp(packet.screenDistance, 0.0f, LongestDrag);
  // Only the direction counts: whatever length was sent is dropped.
  key.worldDirection = Normalized(Unpack(packet.worldDirection));
  key.worldDirectionFlick = Unpack(packet.worldDirectionFlick);
  // An absent vector leaves NoYaw in place. ToPacket puts the yaw in y, so it is read from there.
  if (packet.targetRotation) key.targetRotationYaw = WithinTwoTurns(Unpack(packet.targetRotation).y);
  // An angle of 700 stays as it is, while 725 becomes 5.
  key.attackRotationX = WithinTwoTurns(Unpack(packet.attackRotation).x);
  key.attackRotationY = WithinTwoTurns(Unpack(packet.attackRotation).y);
  key.actionRotationY = WithinTwoTurns(packet.actionRotationY);
  for (const auto& [bit, field] : KeyBits) key.*field = packet.flag & static_cast<int32_t>(bit);
  key.trgUseCardBitField = packet.changeCardSlotIndex;
  key.emotionId = packet.emotionId;
  key.localHitObjectId = packet.localHitObjectId;
  key.gangActionRequestId = packet.gangActionRequestId;
  key.gangActionInputId = packet.gangActionInputId;
  key.gangSkillRequestId = packet.gangSkillRequestId;
  return key;
}

Packet::KeyInput KeyInput::ToPacket() const {
  Packet::KeyInput packet;
  packet.screenDirection = Packet::Pack(screenDirection);
  packet.screenDistance = screenDistance;
  packet.worldDirection = Packet::Pack(worldDirection);
  packet.worldDirectionFlick = Packet::Pack(worldDirectionFlick);
  // No NaN travels: without a yaw, the vector is absent.
  if (!std::isnan(targetRotationYaw)) packet.targetRotation = Packet::Pack(Vec2(0, targetRotationYaw));
  packet.attackRotation = Packet::Pack(Vec2(attackRotationX, attackRotationY));
  packet.actionRotationY = actionRotationY;
  for (const auto& [bit, field] : KeyBits) packet.flag |= this->*field ? static_cast<int32_t>(bit) : 0;
  packet.changeCardSlotIndex = trgUseCardBitField;
  packet.emotionId = emotionId;
  packet.localHitObjectId = localHitObjectId;
  packet.gangActionRequestId = gangActionRequestId;
  packet.gangActionInputId = gangActionInputId;
  packet.gangSkillRequestId = gangSkillRequestId;
  return packet;
}

void KeyInput::Dodge(const PlayerShared& player) {
  if (!player.States().dodge.CanInputDodge()) return;
  // If a dodge has just used the trigger, it is released for one frame: this shows that the flick is a new one, also to
  // the server.
  trgDodge = !player.isFlickUsed;
  // The timer starts even if the trigger is held back above. The next ClearOrUpdateTrigger then
  // raises trgDodge from it, provided that this frame is shorter than the timer.
  dodgeTimeCount = TriggerSeconds;
}

void KeyInput::Emotion(int32_t id) {
  trgEmotion = true;
  emotionTimeCount = TriggerSeconds;
  emotionId = id;
}

// Needs a full gauge. A player whose gangSkillPowerMax is zero has a rate of 0 and so can't
// reserve.
void KeyInput::GangSkill(PlayerShared& player) {
  if (player.status.GangSkillPowerRate() < 1) return;
  reserveGangSkill = true;
  reserveGangSkillTimeCount = GangSkillReserveSeconds;
  ++gangSkillRequestId;
  player.CreateGangSkillReserveEffect();
}

void KeyInput::GangAction(const PlayerShared& player) {
  // The order matters: CanSpendGangActionCost is false for a player without a gang action, which
  // keeps the second test from reaching through an empty pointer.
  if (player.CanSpendGangActionCost() && player.status.gangAction->chargeLevel.value > 0) ++gangActionRequestId;
}

void KeyInput::ClearOrUpdateTrigger(PlayerShared& owner) {
  trgReload = trgTurn = trgDashGetOver = trgDashSliding = trgDashClimb = trgDashLongJump = false;
  trgDodge = CountDown(dodgeTimeCount);
  trgEmotion = CountDown(emotionTimeCount);

  // The exchange hands back the old value, so the effect is deleted just once, in the frame in
  // which the reservation runs out.
  const bool wasReserved = std::exchange(reserveGangSkill, CountDown(reserveGangSkillTimeCount));
  if (wasReserved && !reserveGangSkill) owner.DeleteGangSkillReserveEffect();

  // The bits are rebuilt from the timers each frame. If slots 0 and 2 still have time left, the
  // field is 1 + 4 = 5.
  trgUseCardBitField = 0;
  for (size_t slot = 0; slot < useCardTimeCounts.size(); ++slot) {
    if (CountDown(useCardTimeCounts[slot])) trgUseCardBitField |= 1 << slot;
  }
}

void KeyInput::ClearOrUpdateTriggerAfterSend() {
  trgDodge = reserveGangSkill = trgEmotion = false;
  // The timers must go too, or the next ClearOrUpdateTrigger would raise the triggers again. The
  // card timers are left running.
  dodgeTimeCount = reserveGangSkillTimeCount = emotionTimeCount = 0;
}

}  // namespace Qel
