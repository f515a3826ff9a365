/*
 * Converts a status effect to and from its network record, field by field; `intervalTime` is not
 * sent, and the carrier's id goes out but isn't read back.
 */
#include "battle/status/StatusEffect.h"

#include <algorithm>

#include "battle/protocol/records/StatusEffect.h"

namespace Qel::Battle {

StatusEffect StatusEffect::FromPacket(const Packet::StatusEffect& packet) {
  StatusEffect effect;
  effect.type = packet.type;
  effect.createId = packet.createId;
  effect.ownerId = packet.ownerId;
  effect.senderId = packet.senderId;
  effect.slotIndex = packet.slotIndex;
  effect.duration = packet.duration;
  effect.timeCount = packet.timeCount;
  effect.enable = packet.enable;
  effect.SetParams(packet.param);
  return effect;
}

void StatusEffect::ToPacket(Packet::StatusEffect& packet, int32_t targetId) const {
  packet.type = type;
  packet.createId = createId;
  packet.targetId = targetId;
  packet.ownerId = ownerId;
  packet.senderId = senderId;
  packet.slotIndex = slotIndex;
  packet.duration = duration;
  packet.timeCount = timeCount;
  packet.enable = enable;
  packet.param.assign(params.begin(), params.begin() + paramCount);
}

// Old values may stay in the array behind a shorter new set, but Param returns 0 from `paramCount`
// on. Seven values leave the first five.
void StatusEffect::SetParams(std::span<const float> values) {
  paramCount = std::min(values.size(), MaxParams);
  std::copy_n(values.begin(), paramCount, params.begin());
}

}  // namespace Qel::Battle
