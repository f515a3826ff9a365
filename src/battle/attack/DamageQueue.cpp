/*
 * Moves hits between the queue and damage packets: unpacked ones join the end, and packing copies
 * the queue in order without emptying it.
 */
#include "battle/attack/DamageQueue.h"

#include "battle/protocol/records/Damages.h"

namespace Qel {

void DamageQueue::Add(const Packet::Damage& damage) {
  for (const auto& attack : damage.attackParams) attacks.push_back(AttackParam::FromPacket(*attack));
}

void DamageQueue::ToPacket(Packet::Damage& damage, int32_t objectId) const {
  damage.objectId = objectId;
  for (const AttackParam& attack : attacks) attack.ToPacket(damage.attackParams.emplace_back().Edit());
}

}  // namespace Qel
