#pragma once

#include <string_view>

#include "battle/protocol/NetworkShared.h"
#include "engine/base/Math.h"

namespace Qel {

struct OutlineDisplayInfo;
namespace Battle {
class StatusEffectList;
}
namespace Packet {
struct Damage;
}

// A client's object that shows the hits which the server has resolved.
class IDamageReceiver {
 public:
  virtual void OnDamagePacket(const Packet::Damage& damage) = 0;

 protected:
  ~IDamageReceiver() = default;
};

// What a player, a bot or the auto-aim can aim at: a player, a drone or a treasure chest.
class AimTarget : public NetworkShared {
 public:
  virtual bool IsValidAimTarget() const = 0;
  virtual bool IsValidAutoAimTarget() const { return IsValidAimTarget(); }
  virtual std::string_view GetOwnerName() const { return {}; }
  virtual float GetOwnerHPRate() const { return 1; }
  // 0 for what belongs to no team.
  virtual int32_t TeamId() const { return 0; }

  // Null for what carries none.
  virtual const Battle::StatusEffectList* StatusEffects() const { return nullptr; }

  // The point at its feet.
  virtual Vec3 GetOwnerPosition() const = 0;
  virtual Vec3 GetAimTargetOffset() const = 0;
  Vec3 GetAimTargetPosition() const { return GetOwnerPosition() + GetAimTargetOffset(); }
  // The same point of the drawn figure, for what follows it on the screen. A body moves only in fixed steps.
  Vec3 GetShownAimTargetPosition() const { return object->Position() + GetAimTargetOffset(); }
  virtual Vec3 CenterPosition() const = 0;

  // The cockpit calls it for each target that it watches. Returns whether an outline was switched.
  virtual bool UpdateOutline(const OutlineDisplayInfo&) { return false; }
};

// -1 for none.
inline int32_t ObjectIdOf(const Ref<AimTarget>& target) { return target ? target->GetObjectId() : -1; }

}  // namespace Qel
