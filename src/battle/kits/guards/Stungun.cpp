// The elite guard's special skill: for a while it carries status effects, such as shots that stun. Only the server
// keeps the time.

#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/TimedSkill.h"
#include "engine/assets/Settings.h"

namespace Qel {

namespace {

// Gives its owner status effects for as long as the skill fires, and shows this on the clients.
// When firing begins, the server adds one effect for each usable skill in the record and keeps the
// ids; when it ends, those ids tell it what to remove. The clients receive a single state number
// and start or stop the visual effects by it.
struct StungunData : TimedSkillData {
  void Fields(FieldVisitor& f) {
    TimedSkillData::Fields(f);
    f("skills", skills);
    f("fx", fx);
  }

  std::vector<SpecialSkillSettings::Skill> skills;
  std::vector<Game::Fx> fx;
};

// The one number that travels.
enum StungunState : int32_t { StungunWait = 1, StungunFire = 2 };

class SpecialSkillStungunServer final : public TimedSkill {
 public:
  void ToSyncData(Packet::List<int32_t>& numbers) override { numbers.assign({IsFiring() ? StungunFire : StungunWait}); }

 private:
  void BeginFire() override {
    for (const SpecialSkillSettings::Skill& skill : RecordOf<StungunData>(*this).skills) {
      if (skill.skillId == Game::Skill::Id::None) continue;
      // The effect has no duration of its own, so it lasts until EndFire removes it by the id kept
      // below.
      Battle::StatusEffect effect = MakeStatusEffect(*owner, skill.skillId, Battle::StatusEffect::Infinite);
      effect.SetParams(skill.param);
      owner->statusEffects.Add(effect);
      effectIds.push_back(effect.createId);
    }
  }

  void EndFire() override {
    for (const int32_t id : effectIds) owner->statusEffects.Remove(id);
    effectIds.clear();
  }

  std::vector<int32_t> effectIds;
};

class SpecialSkillStungunClient final : public GangSkill {
 public:
  void OnSyncData(std::span<const int32_t> numbers) override {
    // An empty list counts as not firing, so the front is read only when there is one.
    const bool isFiring = !numbers.empty() && numbers.front() == StungunFire && IsVisualClient();
    if (!isFiring) return Game::Fx::Stop(fxObjects, /*moveSceneRoot=*/false);
    // The firing state may arrive again while the effects play; they are then left alone, not
    // started twice.
    if (!fxObjects.empty()) return;
    for (const Game::Fx& fx : RecordOf<StungunData>(*this).fx) {
      fxObjects.push_back(fx.Play(*owner->object, {.player = owner.Get()}));
    }
  }

 private:
  Game::Effects fxObjects;
};

const RegisteredSettings<StungunData> stungunDataClass;
const GangSkillKind<SpecialSkillStungunServer, SpecialSkillStungunClient> stungunKind(GangSkillType::Stungun,
                                                                                      "stungun");

}  // namespace

}  // namespace Qel
