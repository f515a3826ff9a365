#pragma once

#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/GangSkill.h"
#include "battle/weapons/Weapon.h"
#include "engine/fields/Fields.h"

namespace Qel {

struct TimedSkillData : SpecialSkillBase {
  void Fields(FieldVisitor& f) {
    SpecialSkillBase::Fields(f);
    f("duration", duration);
  }

  float duration = 0;  // a negative one never ends
};

// A special skill that fires for a while from its clip's moment on, while its owner moves freely. It stops early if the
// owner is knocked out or the battle ends. Its record is a TimedSkillData.
class TimedSkill : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) final {
    if (std::exchange(isFiring, true)) return;
    firingTime = 0;
    BeginFire();
  }

  void Update(float deltaTime) final {
    if (!isFiring) return;
    const bool isCutShort = owner->IsKnockOut() || owner->battle->IsResultStarted();
    if (!isCutShort) UpdateFire(deltaTime);
    firingTime += deltaTime;
    const float duration = static_cast<const TimedSkillData&>(Data()).duration;
    isFiring = !isCutShort && (duration < 0 || firingTime < duration);
    if (!isFiring) EndFire();
  }

 protected:
  bool IsFiring() const { return isFiring; }

  virtual void BeginFire() {}
  virtual void UpdateFire(float /*deltaTime*/) {}
  virtual void EndFire() {}

  // The last of the owner's main weapons that is a T; null if there is none.
  template <class T>
  T* FindMainWeapon() const {
    T* found = nullptr;
    for (const Own<Weapon>& weapon : owner->status.weapons) {
      if (T* match = dynamic_cast<T*>(weapon.Get())) found = match;
    }
    return found;
  }

 private:
  bool isFiring = false;
  float firingTime = 0;
};

}  // namespace Qel
