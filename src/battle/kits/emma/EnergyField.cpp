// Emma's special skill: she becomes a moving energy field, and a beam joins her to each of her landed coils.

#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/LastingEffect.h"
#include "battle/kits/common/TimedSkill.h"
#include "battle/kits/emma/TeslaCoil.h"
#include "battle/objects/Bullet.h"
#include "engine/assets/Settings.h"

namespace Qel {

namespace {

// One set of values serves the field around the owner, the other serves each beam to a coil.
struct EnergyFieldData : TimedSkillData {
  void Fields(FieldVisitor& f) {
    TimedSkillData::Fields(f);
    f("energyField", energyField);
    f("lightningBeam", lightningBeam);
  }

  LightningData energyField;
  LightningData lightningBeam;
};

// Keeps one Beam for each landed coil.
template <class Beam>
class SpecialSkillTeslaCoilShared : public TimedSkill {
 protected:
  const EnergyFieldData& Energy() const { return RecordOf<EnergyFieldData>(*this); }

  // The base class decides how many beams there are and where they end; these three hooks turn
  // that into attack volumes on the server and effects on the client.
  virtual Beam MakeBeam() = 0;
  virtual void StretchBeam(Beam& beam, const Vec3& to) = 0;
  virtual void EndBeam(Beam& beam) = 0;

  // Beams belong to slots, not to coils: with coils A, B and C where B is gone, A takes slot 0, C
  // takes slot 1, and slot 2 is ended. A beam may thus pass to another coil, which works because
  // both its ends are laid anew in each update.
  void UpdateFire(float) override {
    const auto* weapon = FindMainWeapon<WeaponTeslaCoilShared>();
    size_t count = 0;
    // Without the coil weapon the span is empty, count stays 0, and KeepBeams ends the beams that
    // are left.
    for (const Ref<Bullet>& coil : weapon ? std::span(weapon->landedCoils) : std::span<const Ref<Bullet>>()) {
      if (!coil) continue;
      if (count == lightningBeams.size()) lightningBeams.push_back(MakeBeam());
      StretchBeam(lightningBeams[count++], WeaponTeslaCoilShared::TipOf(*coil));
    }
    KeepBeams(count);
  }

  void EndFire() override { KeepBeams(0); }

 private:
  void KeepBeams(size_t count) {
    // EndBeam comes before pop_back, while the beam still exists, and the earlier slots keep their
    // places.
    for (; lightningBeams.size() > count; lightningBeams.pop_back()) EndBeam(lightningBeams.back());
  }

  std::vector<Beam> lightningBeams;
};

class SpecialSkillTeslaCoilServer final : public SpecialSkillTeslaCoilShared<HeldVolume> {
  HeldVolume TakeLightning(const LightningData& lightning) {
    const Ref<AttackServer> volume = TakeVolume(owner->CenterPosition(), {}, MakeAttack(lightning.hit));
    lightning.Charge(*volume, *owner);
    return volume;
  }

  void BeginFire() override { field = TakeLightning(Energy().energyField); }

  void UpdateFire(float deltaTime) override {
    SpecialSkillTeslaCoilShared::UpdateFire(deltaTime);
    // The beams are updated above this check, so they go on even when the field's volume is gone.
    if (!field) return;
    field->object->SetPosition(owner->CenterPosition());
    field->SetShapeSphere(owner->CenterPosition(), Energy().energyField.radius);
  }

  void EndFire() override {
    SpecialSkillTeslaCoilShared::EndFire();
    field.End();
  }

  HeldVolume MakeBeam() override { return TakeLightning(Energy().lightningBeam); }
  void StretchBeam(HeldVolume& beam, const Vec3& to) override {
    // A slot whose volume is gone stays in the list as an empty one, so no new volume is taken in
    // its place while the slot is in use.
    if (beam) Energy().lightningBeam.Stretch(*beam, owner->CenterPosition(), to);
  }
  void EndBeam(HeldVolume& beam) override { beam.End(); }

  HeldVolume field;
};

class SpecialSkillTeslaCoilClient final : public SpecialSkillTeslaCoilShared<LastingEffect> {
 public:
  void ViewArea(FxFieldArea& area) const override { ShowCircleAround(area, Energy().energyField.radius); }

 private:
  void BeginFire() override {
    const Game::Fx& fx = Energy().energyField.fx;
    if (IsVisualClient()) field.Play(fx.fxPath, *owner->object, fx.sePath);
  }

  void EndFire() override {
    SpecialSkillTeslaCoilShared::EndFire();
    // The field is tested before Stop, so the closing sound plays only where the field was shown.
    if (field) PlaySeAt("Sound/SE/Actors/ch_011_em/se_ch011em_skill_end00", owner->CenterPosition());
    field.Stop();
  }

  // An empty effect is returned where nothing is to be seen, so the number of slots still matches
  // the number of coils.
  LastingEffect MakeBeam() override {
    LastingEffect beam;
    if (IsVisualClient()) beam.Play(Energy().lightningBeam.fx.fxPath, *owner->object);
    return beam;
  }
  void StretchBeam(LastingEffect& beam, const Vec3& to) override { beam.Stretch(owner->CenterPosition(), to); }
  void EndBeam(LastingEffect& beam) override { beam.Stop(); }

  LastingEffect field;
};

const RegisteredSettings<EnergyFieldData> energyFieldDataClass;
const GangSkillKind<SpecialSkillTeslaCoilServer, SpecialSkillTeslaCoilClient> energyFieldKind(
    GangSkillType::EnergyField, "teslaCoil");

}  // namespace

}  // namespace Qel
