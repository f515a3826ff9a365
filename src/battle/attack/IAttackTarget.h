#pragma once

#include <span>

#include "engine/object/Ref.h"

namespace Qel {

class AttackServer;
class Collider;
struct AttackParam;

// A server object that attack volumes can hit: a player, a drone, a treasure chest or a barrier.
class IAttackTarget {
 public:
  // Whether it can be hit at all now.
  virtual bool IsAttackHitEnable() const = 0;
  virtual bool IsAllowHitAttack(const AttackServer&) const { return true; }
  // `colliders` are the target's own that lie within the volume.
  virtual void OnAttackedHit(const AttackServer& attack, std::span<const Ref<Collider>> colliders) = 0;
  // Queues a hit that needs no volume, such as a poison's, for the target's next step.
  virtual void ApplyAttacked(const AttackParam& attack) = 0;

 protected:
  ~IAttackTarget() = default;
};

}  // namespace Qel
