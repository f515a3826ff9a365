// Rozaz's gang action and special skill. The action strikes a fan that is long and narrow when the camera looks far,
// and short and wide when it looks down. The skill sends the short wave again and again.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/cockpit/CockpitBattle.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/LastingEffect.h"
#include "battle/kits/common/TimedSkill.h"
#include "engine/assets/Settings.h"
#include "engine/effects/ParticleSystem.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

// The short and long pairs are two ends of one scale. A wave between the two ranges gets an angle
// at the same share of the way between the two angles.
struct ShockWaveData : ChargedActionData {
  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("shortRange", shortRange);
    f("shortAngle", shortAngle);
    f("longRange", longRange);
    f("longAngle", longAngle);
    f("height", height);
    f("duration", duration);
    f("hitInterval", hitInterval);
    hit.Fields(f);
    f("stunDuration", stunDuration);
    f("fx", fx);
  }

  float shortRange = 0;
  float shortAngle = 0;
  float longRange = 0;
  float longAngle = 0;
  float height = 0;
  float duration = 0;
  float hitInterval = 0;
  HitData hit;
  float stunDuration = 0;
  Game::Fx fx;  // its systems wait to be told to emit, and their particles fly 1 m
};

struct ShockWaveFieldData : TimedSkillData {
  void Fields(FieldVisitor& f) {
    TimedSkillData::Fields(f);
    f("attackInterval", attackInterval);
    f("fxField", fxField);
  }

  float attackInterval = 0;
  Game::Fx fxField;  // its sound loops
};

class WeaponShockWaveShared : public ChargedAction {
 public:
  const ShockWaveData& Wave() const { return RecordOf<ShockWaveData>(*this); }
  float Range() const override { return Wave().longRange; }
  bool IsFireEnd() const override { return IsClipOver(0.75f); }

  // Fixes the reach from the key at the start of the fire. The blow comes only later, at the event
  // of the clip, and strikes with the value kept here.
  void StartFireState() override {
    waveRange = ChosenDistance(owner->localCurrentKey, Wave().shortRange, Wave().longRange);
  }
  void OnTimelineEventSkill(const HeroAttackEvent&) override { Emit(waveRange); }

  // One blow.
  virtual void Emit(float range) = 0;

 protected:
  // In degrees. With a short wave of 4 m and 90 degrees and a long one of 12 m and 30 degrees, a
  // range of 8 m is halfway and gives 60 degrees.
  float AngleAt(float range) const {
    return Lerp(Wave().shortAngle, Wave().longAngle, InverseLerp(Wave().shortRange, Wave().longRange, range));
  }
  void UpdateAim(KeyInput& key) override { waveRange = UpdateRange(key, Wave().shortRange, Wave().longRange); }
  // Returns a share of the way from short to long, not metres: a ground distance of 8 between 4
  // and 12 gives 0.5.
  float UpdateRangeByCamera(const CockpitBattle& cockpit, float shortRange, float longRange) const override {
    return InverseLerp(shortRange, longRange, cockpit.GetCameraGroundDistance(owner->GetOwnerPosition().y, longRange));
  }

  float waveRange = 0;
};

class WeaponShockWaveServer final : public WeaponShockWaveShared {
  void Emit(float range) override {
    AttackParam attack = MakeAttack(Wave().hit);
    attack.hitSpot = HitSpot::DoNotCheck;
    if (Wave().stunDuration > 0) {
      attack.statusEffects.push_back(MakeStatusEffect(*owner, Game::Skill::Id::Stun, Wave().stunDuration));
    }
    const Vec3 center = owner->CenterPosition();
    // The attack is moved into the volume here, so whatever changes it, such as the stun, has to
    // come before.
    const Ref<AttackServer> volume = TakeVolume(center, owner->GetOwnerRotation(), std::move(attack));
    volume->SetShapeFan(center, Wave().height, range, AngleAt(range));
    volume->hitInterval = Wave().hitInterval;
    volume->SetDuration(Wave().duration);
    owner->onAttack();
  }
};

class WeaponShockWaveClient final : public WeaponShockWaveShared {
  void BeginPreview(FxFieldArea& area) override { area.SetFan(Wave().longRange, Wave().longAngle); }
  void UpdatePreview(FxFieldArea& area) override { area.UpdateFan(waveRange, AngleAt(waveRange)); }

  void Emit(float range) override {
    owner->onAttack();
    if (!IsVisualClient()) return;
    const Ref<SceneObject> effect = Wave().fx.Play(owner->CenterPosition(), owner->GetOwnerRotation(), {});
    if (!effect) return;
    constexpr float MetresApart = 1.1f;  // at the fan's rim
    const float angle = AngleAt(range);
    // One particle for each 1.1 m of the rim's arc: 60 degrees at 8 m make an arc of 8.4 m, hence
    // 7. At least 1, because a very narrow or short fan would round down to none.
    const int count = std::max(1, int(Radians(angle) * range / MetresApart));
    // Stretches a flight of 1 m to the whole range.
    effect->SetLocalScale(Vec3(range));
    for (const SceneObject& part : effect->Children()) {
      const Ref<ParticleSystem> system = part.Get<ParticleSystem>();
      if (!system) continue;
      for (int i = 0; i < count; ++i) {
        // Each particle gets the middle of its own equal slice, and the system is turned before it
        // emits. With 60 degrees and 7 particles the first leaves at -25.7 degrees, the fourth at
        // 0 and the last at 25.7.
        system->object->SetLocalRotation(FromEuler({0, angle * ((float(i) + 0.5f) / float(count) - 0.5f), 0}));
        system->Emit(1);
      }
    }
  }
};

// The server and the clients keep the time each by themselves.
class SpecialSkillShockWaveFieldShared : public TimedSkill {
 protected:
  const ShockWaveFieldData& Field() const { return RecordOf<ShockWaveFieldData>(*this); }
  // The first wave thus comes a full interval after the start, whatever an earlier use left over.
  void BeginFire() override { emitInterval = 0; }

 private:
  // Sends at most one wave a frame, and drops the time beyond the interval: with an interval of
  // 0.5 s and frames of 0.2 s, the waves come 0.6 s apart.
  void UpdateFire(float deltaTime) override {
    emitInterval += deltaTime;
    if (emitInterval < Field().attackInterval) return;
    emitInterval = 0;
    // The weapon strikes with its own record, so the skill has no damage data. Its waveRange stays
    // as it was, and without a weapon of this kind nothing is sent.
    if (auto* weapon = FindMainWeapon<WeaponShockWaveShared>()) weapon->Emit(weapon->Wave().shortRange);
  }

  float emitInterval = 0;
};

class SpecialSkillShockWaveFieldServer final : public SpecialSkillShockWaveFieldShared {};

class SpecialSkillShockWaveFieldClient final : public SpecialSkillShockWaveFieldShared {
 public:
  void ViewArea(FxFieldArea& area) const override {
    if (const auto* weapon = FindMainWeapon<WeaponShockWaveShared>()) ShowCircleAround(area, weapon->Wave().shortRange);
  }

 private:
  void BeginFire() override {
    SpecialSkillShockWaveFieldShared::BeginFire();
    if (IsVisualClient()) fxFieldObject.Play(Field().fxField.fxPath, *owner->object, Field().fxField.sePath);
  }

  void EndFire() override {
    // Sounds only if the effect was playing, so it is asked before the effect is stopped.
    if (fxFieldObject) PlaySeAt("Sound/SE/Actors/ch_012_vl/se_ch012vl_skill_end00", owner->CenterPosition());
    fxFieldObject.Stop();
  }

  LastingEffect fxFieldObject;
};

const RegisteredSettings<ShockWaveData> shockWaveDataClass;
const RegisteredSettings<ShockWaveFieldData> shockWaveFieldDataClass;
const WeaponKind<WeaponShockWaveServer, WeaponShockWaveClient> shockWaveKind(WeaponType::ShockWave, "shockWave",
                                                                             WeaponKindEntry::Start::Replayed);
const GangSkillKind<SpecialSkillShockWaveFieldServer, SpecialSkillShockWaveFieldClient> shockWaveFieldKind(
    GangSkillType::ShockWaveField, "shockWaveField");

}  // namespace

}  // namespace Qel
