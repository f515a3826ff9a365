/*
 * Copies an attack to and from its packet, and adjusts its damage rate and hit count to the
 * distance of the hit. SetHitPosition has to run before ToPacket if its results are to travel. The
 * parent, the range and the curves are not copied in either direction.
 */
#include "battle/attack/AttackParam.h"

#include "battle/protocol/records/AttackParam.h"
#include "core/helpers/Numbers.h"
#include "engine/base/Curve.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// A field that is added here needs its counterpart in ToPacket, or one side keeps its default.
AttackParam AttackParam::FromPacket(const Packet::AttackParam& packet) {
  AttackParam attack;
  attack.ownerObjectId = packet.ownerId;
  attack.senderObjectId = packet.senderId;
  attack.from = Unpack(packet.from);
  attack.to = Unpack(packet.to);
  attack.power = packet.power;
  attack.addAtkBuff = packet.addAtkBuff;
  attack.finalPower = packet.finalPower;
  attack.gold = packet.gold;
  attack.distanceToDamageRate = packet.distanceToDamageRate;
  attack.attr = packet.attr;
  attack.damageReaction = packet.damageReaction;
  attack.force = Unpack(packet.force);
  if (packet.hitPosition) attack.hitPosition = Unpack(packet.hitPosition);
  attack.hitSpot = packet.hitSpot;
  attack.hitDirection = packet.hitDirection;
  attack.hitStopTime = packet.hitStopTime.ToFloat();
  attack.hitStopSpeed = packet.hitStopSpeed.ToFloat();
  attack.hitNum = packet.hitNum;
  attack.effectType = packet.effectType;
  attack.cardCopyableSlotIndex = packet.cardCopyableSlotIndex;
  for (const auto& effect : packet.statusEffects) {
    attack.statusEffects.push_back(Battle::StatusEffect::FromPacket(*effect));
  }
  return attack;
}

// Expects a fresh packet: effects are appended to those already there, and a missing hit position
// leaves the packet's field as it was.
void AttackParam::ToPacket(Packet::AttackParam& packet) const {
  packet.ownerId = ownerObjectId;
  packet.senderId = senderObjectId;
  packet.from = Packet::Pack(from);
  packet.to = Packet::Pack(to);
  packet.power = power;
  packet.addAtkBuff = addAtkBuff;
  packet.finalPower = finalPower;
  packet.gold = gold;
  packet.distanceToDamageRate = distanceToDamageRate;
  packet.attr = attr;
  packet.damageReaction = damageReaction;
  packet.force = Packet::Pack(force);
  if (hitPosition) packet.hitPosition = Packet::Pack(*hitPosition);
  packet.hitSpot = hitSpot;
  packet.hitDirection = hitDirection;
  packet.hitStopTime = Packet::Half::From(hitStopTime);
  packet.hitStopSpeed = Packet::Half::From(hitStopSpeed);
  packet.hitNum = hitNum;
  packet.effectType = effectType;
  packet.cardCopyableSlotIndex = cardCopyableSlotIndex;
  for (const Battle::StatusEffect& effect : statusEffects) {
    effect.ToPacket(packet.statusEffects.emplace_back().Edit(), 0);
  }
}

// With a parent the origin moves along with it; without one it stays where the attack began.
Vec3 AttackParam::CurrentPosition() const { return parent ? parent->Position() : from; }

void AttackParam::SetHitPosition(const Vec3& position) {
  hitPosition = position;
  // Without a range there is nothing to divide by, so the rate and the hit count keep their
  // values.
  if (range <= 0) return;
  // The curves are read by the share of the range: a hit 5 away with a range of 20 gives 0.25, and
  // one beyond the range gives more than 1.
  const float reach = glm::distance(position, CurrentPosition()) / range;
  // A curve without keys counts as missing, so it doesn't overwrite the value set before.
  const auto isSet = [](const Curve* curve) { return curve && !curve->keys.empty(); };
  if (isSet(curveDistanceToDamageRate)) distanceToDamageRate = curveDistanceToDamageRate->Evaluate(reach);
  if (isSet(curveDistanceToHitNum)) hitNum = Round(curveDistanceToHitNum->Evaluate(reach));
}

}  // namespace Qel
