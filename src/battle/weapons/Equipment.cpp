/*
 * Makes the attacks of weapons and special skills. MakeAttack joins a hit record with the owner's
 * present status, and TakeVolume sends the result out in a volume from a pool that is made on
 * first use and released in OnDestroy. The owner must be set before either is called.
 */
#include "battle/weapons/Equipment.h"

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/WeaponData.h"
#include "core/pools/InstancePool.h"

namespace Qel {

// Defined here because the header only declares InstancePool, and its owning pointer needs the
// whole type.
Equipment::Equipment() = default;
Equipment::~Equipment() = default;

void Equipment::OnDestroy() { bulletPool.Reset(); }

bool Equipment::IsVisualClient() const {
  return owner->IsClient() && !owner->IsPlayerClientAndLocalPlayer() && owner->actor->isPartsCombined;
}

float Equipment::RobberyPower() const {
  return std::max(0.0f,
                  owner->status.robberyPower.Value() + owner->statusEffects.Strongest(Game::Skill::Id::UpRobberyPower));
}

// An attack of 200, a rate of 1.5 and a basic value of 30 give a power of 330. The damage curve is
// passed by pointer, so `hit` must outlive the attack.
AttackParam Equipment::MakeAttack(const HitData& hit) const {
  AttackParam attack{.ownerObjectId = owner->GetObjectId(),
                     .senderObjectId = owner->GetObjectId(),
                     .power = hit.attackRate * float(owner->status.attack.Value()) + float(hit.attackBasicValue),
                     .goldDropRate = RobberyPower() * hit.goldDropRate,
                     .damageReaction = hit.damageReaction,
                     .force = hit.force,
                     .curveDistanceToDamageRate = &hit.curveDistanceToDamageRate};
  attack.Add(AttackAttr::NeedCalculateAtkBuff);
  return attack;
}

Ref<AttackServer> Equipment::TakeVolume(const Vec3& position, const Quat& rotation, AttackParam attack) {
  if (!bulletPool) bulletPool = MakeOwn<InstancePool>();
  return AttackServer::Take(*bulletPool, *owner->battle, position, rotation, std::move(attack));
}

}  // namespace Qel
