#pragma once

#include <array>
#include <limits>

#include "engine/base/Math.h"

namespace Qel {

class PlayerShared;
namespace Packet {
struct KeyInput;
}

// What a player wants in one frame. A plain value: the pad or a bot writes it, and the states and weapons read it.
struct KeyInput {
  static constexpr float NoYaw = std::numeric_limits<float>::quiet_NaN();

  // The timers of the triggers don't travel.
  static KeyInput FromPacket(const Packet::KeyInput& packet);
  Packet::KeyInput ToPacket() const;

  // The requests. Each does nothing if the player can't grant it.
  void Dodge(const PlayerShared& player);
  void Emotion(int32_t id);
  void GangSkill(PlayerShared& player);
  void GangAction(const PlayerShared& player);
  void GangActionInput() { ++gangActionInputId; }

  Quat GetAttackRotation() const { return FromEuler({attackRotationX, attackRotationY, 0}); }

  // Once a frame: clears the triggers that last one frame, and counts the others down.
  void ClearOrUpdateTrigger(PlayerShared& owner);
  void ClearOrUpdateTriggerAfterSend();

  // The stick.
  Vec2 screenDirection;
  float screenDistance = 0;
  Vec3 worldDirection;
  Vec2 screenDirectionFlick;
  Vec3 worldDirectionFlick;

  // What is held.
  bool isInputWalk = false;
  bool isInputDash = false;
  bool isInputGangAction = false;
  bool isInputTouchReleasedOutside = false;
  bool isInputRevolver = false;  // it doesn't travel
  bool isWalkSideward = false;
  bool isWalkBackward = false;
  bool boolLongTouch = false;
  bool boolAiming = false;
  bool boolAttack = false;
  bool boolMeleeAttack = false;
  bool bool3DTouch = false;
  bool boolAutoAttack = false;
  bool boolAutoAttackAlways = false;

  // A new number asks for one more use.
  int32_t gangActionRequestId = 0;
  int32_t gangActionInputId = 0;
  int32_t gangSkillRequestId = 0;

  // Triggers that last one frame.
  bool trgReload = false;
  bool trgTurn = false;
  bool trgDashGetOver = false;
  bool trgDashSliding = false;
  bool trgDashClimb = false;
  bool trgDashLongJump = false;
  bool trgBusTakeOff = false;  // this one stays

  // Triggers that last for the seconds beside them.
  bool reserveGangSkill = false;
  float reserveGangSkillTimeCount = 0;
  bool trgEmotion = false;
  float emotionTimeCount = 0;
  int32_t emotionId = 0;
  bool trgDodge = false;
  float dodgeTimeCount = 0;
  int32_t trgUseCardBitField = 0;  // a bit for each slot
  std::array<float, 4> useCardTimeCounts{};

  // Degrees.
  float targetRotationYaw = NoYaw;  // where the body is to face
  float attackRotationX = 0;
  float attackRotationY = 0;
  float actionRotationY = 0;

  int32_t localHitObjectId = 0;  // what the player's own device saw its shot hit
};

}  // namespace Qel
