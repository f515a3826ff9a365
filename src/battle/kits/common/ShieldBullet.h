#pragma once

#include "battle/attack/AttackServer.h"
#include "battle/attack/DamageQueue.h"
#include "battle/attack/DamageRules.h"
#include "battle/attack/IAttackTarget.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/ServerBullet.h"
#include "battle/player/roles/PlayerServer.h"
#include "engine/physics/Collider.h"

namespace Qel {

// A server object whose shield points take its owner's hits, and those that strike its own collider. Its enumeration
// has an ending state Broken. Overrides of OnStateChanged call this one first.
template <class StateEnum>
class ShieldBullet : public ServerBullet<StateEnum>, public IAttackTarget {
 public:
  void Break() {
    if (!this->IsEnding()) this->SetState(StateEnum::Broken);
  }

  bool IsAttackHitEnable() const final { return !this->IsEnding(); }
  bool IsAllowHitAttack(const AttackServer& attack) const final {
    return attack.attackParam.ownerObjectId != this->ownerId;
  }
  void OnAttackedHit(const AttackServer& volume, std::span<const Ref<Collider>> colliders) final {
    AttackParam attack = volume.attackParam;
    attack.SetHitPosition(colliders.empty() ? this->object->Position() + Axis::Up * 1.4f
                                            : colliders[0]->ClosestPoint(attack.CurrentPosition()));
    ApplyAttacked(attack);
  }
  void ApplyAttacked(const AttackParam& attack) final { hits.Add(attack); }

  Event<const AttackParam&> onDamage;  // an attack has taken shield points

 protected:
  // Gives the owner that status effect, which sends the owner's hits here until this object ends.
  void Protect(Game::Skill::Id effectType, float points, float duration) {
    PlayerServer& owner = *this->battleServer->GetPlayer(this->ownerId);
    const Battle::StatusEffect effect = MakeStatusEffect(owner, effectType, duration);
    statusEffectId = effect.createId;
    owner.statusEffects.Add(effect);
    owner.barrier = this;
    shield = points;
  }

  // Takes the hits of this frame off the shield, and tells the clients of them.
  void ResolveHits() {
    this->battleServer->ResolveHits(this->GetObjectId(), hits, [this](AttackParam& attack) { OnDamage(attack); });
  }

  void OnStateChanged(StateEnum, StateEnum) override {
    const Ref<PlayerShared> owner = this->Owner();
    if (owner && this->IsEnding()) owner->statusEffects.Remove(statusEffectId);
  }

  float shield = 0;

 private:
  void OnDamage(AttackParam& attack) {
    const Ref<PlayerServer> attacker = this->battleServer->GetPlayer(attack.ownerObjectId);
    const float power = DamageRules::BasePower(attack, attacker ? attacker->AttackBonus(attack) : 0);
    if (power <= 0) return;
    attack.finalPower = std::max(1, int32_t(power));
    shield -= float(attack.finalPower);
    if (attacker && attack.ownerObjectId != this->ownerId) attacker->result.totalDoDamage += attack.finalPower;
    onDamage(attack);
  }

  int32_t statusEffectId = 0;
  DamageQueue hits;
};

}  // namespace Qel
