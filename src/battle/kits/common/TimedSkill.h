#pragma once

#include "battle/player/PlayerShared.h"
#include "battle/weapons/GangSkill.h"
#include "battle/weapons/Weapon.h"
#include "engine/fields/Fields.h"

namespace Qel {

struct TimedSkillData : SpecialSkillData {
  void Fields(FieldVisitor& f) {
    SpecialSkillData::Fields(f);
    f("duration", duration);
  }

  float duration = 0;  // a negative one never ends
};

// A special skill that fires for a while from its clip's moment on, while its owner moves freely. It stops early if the
// owner is knocked out. Its record is a TimedSkillData.
class TimedSkill : public GangSkill {
 public:
  void OnTimelineEventSpecialSkill(int32_t, float, int32_t) final {
    if (std::exchange(isFiring, true)) return;
    firingTime = 0;
    BeginFire();
  }

  void Update(float deltaTime) final {
    if (!isFiring) return;
    firingTime += deltaTime;
    const float duration = static_cast<const TimedSkillData&>(Data()).duration;
    isFiring = !owner->IsKnockOut() && (duration < 0 || firingTime < duration);
    isFiring ? UpdateFire(deltaTime) : EndFire();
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
