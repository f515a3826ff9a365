// Voriv's handgun never runs out, and he shoots in a showier pose the longer he keeps firing.

#include "actor/Actor.h"
#include "battle/kits/common/KitTools.h"
#include "battle/player/PlayerShared.h"
#include "battle/weapons/AutomaticFirearm.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"

namespace Qel {

namespace {

struct StylishHandgunData : AutomaticFirearmData {
  void Fields(FieldVisitor& f) {
    AutomaticFirearmData::Fields(f);
    f("comboResetTime", comboResetTime);
    f("comboCountLevel01", comboCountLevel01);
    f("comboCountLevel02", comboCountLevel02);
  }

  int32_t comboResetTime = 0;     // the most frames between two shots of one combo
  int32_t comboCountLevel01 = 0;  // beyond these counts, the levels 2 and 3 begin
  int32_t comboCountLevel02 = 0;
};

// `Firearm` is the plain gun's class for the same role.
template <class Firearm>
class WeaponStylishHandgun final : public Firearm {
 public:
  void StartAimState() override {
    Firearm::StartAimState();
    UpdateComboLevel();
  }

  void UpdateAimAction(const KeyInput& key, float deltaTime) override {
    Firearm::UpdateAimAction(key, deltaTime);
    if (this->trgFire) UpdateComboLevel();
  }

  void OnTimelineEventSkill(const HeroAttackEvent& event) override {
    Firearm::OnTimelineEventSkill(event);
    this->ammo = this->AmmoMax();
  }

 private:
  void UpdateComboLevel() {
    const StylishHandgunData& data = RecordOf<StylishHandgunData>(*this);
    const int32_t now = this->owner->localTimeCount;
    comboCount = now - std::exchange(lastComboTime, now) > data.comboResetTime ? 1 : comboCount + 1;
    const int level = 1 + (comboCount > data.comboCountLevel01) + (comboCount > data.comboCountLevel02);
    this->owner->actor->SetInteger(Actor::hash_int_weapon_combo, level);
  }

  int32_t comboCount = 0;
  int32_t lastComboTime = 0;
};

const RegisteredSettings<StylishHandgunData> stylishHandgunDataClass;
const WeaponKind<WeaponStylishHandgun<WeaponAutomaticFirearmServer>, WeaponStylishHandgun<WeaponAutomaticFirearmClient>>
    stylishHandgunKind(WeaponType::StylishHandgun, "stylishHandgun");

}  // namespace

}  // namespace Qel
