// Arisa's main weapon is a chain of cuts. While she attacks, the weapon keeps pulling the animator's fire trigger. Each
// clip of the chain tells its number, and makes one hit at its event.

#include "actor/Actor.h"
#include "actor/events/TimelineEventHandler.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/KitTools.h"
#include "battle/player/PlayerShared.h"
#include "battle/weapons/Weapon.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "render/effects/EffectManager.h"
#include "render/movers/MoveToTarget.h"

namespace Qel {

namespace {

struct KatanaData : WeaponData {
  struct AttackInfo : CutData {
    void Fields(FieldVisitor& f) {
      CutData::Fields(f);
      f("overrideCombo", overrideCombo);
      f("shape", shape);
      f("range", range);
      f("autoAimCheckRange", autoAimCheckRange);
      f("radiusOrWidth", radiusOrWidth);
      f("angleOrHeight", angleOrHeight);
      f("rotation", rotation);
      f("penetratePlayer", penetratePlayer);
      f("penetrateStage", penetrateStage);
    }

    int32_t overrideCombo = 0;  // the number of the clip that it is for
    AttackShape shape = AttackShape::Box;
    float range = 0;
    float autoAimCheckRange = 0;
    float radiusOrWidth = 0;
    float angleOrHeight = 0;
    Quat rotation;  // on top of the aim
    bool penetratePlayer = false;
    bool penetrateStage = false;
  };

  void Fields(FieldVisitor& f) {
    WeaponData::Fields(f);
    f("comboStart", comboStart);
    f("comboEnd", comboEnd);
    f("upperMotionSpeed", upperMotionSpeed);
    f("lowerMotionSpeed", lowerMotionSpeed);
    f("baseAttack", baseAttack);
    f("overrideAttack", overrideAttack);
  }

  int32_t comboStart = 0;  // the numbers of the first and the last cut
  int32_t comboEnd = 0;
  float upperMotionSpeed = 1;
  float lowerMotionSpeed = 1;
  AttackInfo baseAttack;
  std::vector<AttackInfo> overrideAttack;
};

// The work of one cut is spread over several calls. UpdateAimIntel sets the attack flag,
// UpdateAimAction pulls the trigger, the new clip reports its number to OnTimelineEventAnimation,
// its hit event is stored by OnTimelineEventSkill, and the next UpdateAimAction makes the hit
// through OnAttack.
class WeaponKatanaShared : public Weapon {
 public:
  int32_t AmmoMax() const override { return 1; }
  // Cut() follows comboNumber, so the reach changes with the clip that is playing.
  float Range() const override { return Buffed(Cut().range); }
  float AutoAimCheckRange() const override { return Buffed(Cut().autoAimCheckRange); }
  void Setup() override { ammo = 1; }

  void StartAimState() override {
    comboNumber = GuardNumber;
    attackEnable = false;
    pendingEvent = nullptr;
    notAcceptFireFrameCount = 1;
    owner->flag.isAttack.SetValue(false);

    Actor& actor = *owner->actor;
    actor.ResetTrigger(Actor::hash_trg_fire);
    actor.SetInteger(Actor::hash_int_lower_front_leg_type, static_cast<int>(Actor::FrontLegType::Combo));
    actor.SetFloat(Actor::hash_blend_combo_type, 0);
    actor.SetInteger(Actor::hash_int_combo_start, Tuning().comboStart);
    actor.SetInteger(Actor::hash_int_combo_end, Tuning().comboEnd);
    SetComboLegs(true);
  }

  void EndAimState() override { SetComboLegs(false); }
  // Letting go of the aim is not enough: a cut that has begun plays until the animator leaves the
  // clips tagged as fire.
  bool IsFireEnd() const override { return !owner->localCurrentKey.boolAiming && !owner->actor->IsTagFire(); }

  void UpdateAimIntel(KeyInput& key, float) override {
    key.boolAttack = WantsAttack(key, Cut().range);
    owner->flag.isAttack.SetValue(key.boolAttack);
  }

  void UpdateAimAction(const KeyInput&, float) override {
    // From a count of 1, the first attacking update brings it to 0 and the second to -1, which
    // pulls the trigger, so a steady attack pulls it every other update. After a hit event has set
    // the count to 0, the next attacking update pulls it. A missed cut pulls it even when the flag
    // is off.
    trgFire = std::exchange(isCutMissed, false) || (owner->flag.isAttack.Value() && --notAcceptFireFrameCount < 0);
    if (trgFire) notAcceptFireFrameCount = 1;
    // A hit needs both a clip that has not hit yet and a stored event. Both are used up here, so
    // the next update does not repeat the hit.
    if (!attackEnable || !pendingEvent) return;
    attackEnable = false;
    owner->status.ResetAllAutoStartTimeRate();
    OnAttack(*std::exchange(pendingEvent, nullptr));
    owner->onAttack();
  }

  void OnTimelineEventAnimation(int32_t motionValue) override {
    // A clip that reports its number again is ignored, so it does not earn a second hit and the
    // legs do not restart.
    if (std::exchange(comboNumber, motionValue) == motionValue) return;
    const bool isCut = motionValue >= Tuning().comboStart && motionValue <= Tuning().comboEnd;
    // With a comboStart of 2, clip 3 gives index 2 and a blend of 0.2. A clip outside the chain
    // gives 0, the value that StartAimState sets.
    const float comboIndex = isCut ? float(motionValue + 1 - Tuning().comboStart) : 0;
    // Starts the legs' layer again together with the new clip, so that both run in step.
    owner->actor->SetAnimationNormalizedTime(0, ComboLegsLayer);
    owner->actor->SetFloat(Actor::hash_blend_combo_type, 0.1f * comboIndex);
    attackEnable = true;
  }

  // The server's last cut may begin just as the attack ends. Other clients would miss it, so the cut's number is sent.
  void ToSyncData(Packet::List<int32_t>& numbers) override { numbers.push_back(comboNumber); }
  void OnSyncData(std::span<const int32_t> numbers) override {
    if (owner->ActorRole() != ActorType::Client || numbers.empty()) return;
    // If the server goes from 1 to 2 while this client is still at 1 and comboStart is 2, the cut
    // counts as missed and the next UpdateAimAction pulls the trigger. The same number sent again
    // is not new, so the cut is not asked for twice.
    const bool isNew = std::exchange(serverComboNumber, numbers.front()) != numbers.front();
    isCutMissed = isNew && serverComboNumber >= Tuning().comboStart && serverComboNumber != comboNumber;
  }

  void OnTimelineEventSkill(const HeroAttackEvent& event) override {
    // The hit waits for UpdateAimAction. The zero count below lets the chain go on with the next
    // attacking update.
    pendingEvent = &event;
    notAcceptFireFrameCount = 0;
  }

 protected:
  const KatanaData& Tuning() const { return RecordOf<KatanaData>(*this); }

  // If two entries name the same clip, the first one wins. The hit and the ranges both look the
  // cut up by the current comboNumber, so that number must be set before the hit is made.
  const KatanaData::AttackInfo& Cut() const {
    const std::vector<KatanaData::AttackInfo>& overrides = Tuning().overrideAttack;
    const auto found = std::ranges::find(overrides, comboNumber, &KatanaData::AttackInfo::overrideCombo);
    return found == overrides.end() ? Tuning().baseAttack : *found;
  }

  virtual void OnAttack(const HeroAttackEvent& event) = 0;

 private:
  static constexpr size_t LegsLayer = 1;
  static constexpr size_t ComboLegsLayer = 5;
  static constexpr int32_t GuardNumber = 1;  // of the clip before the first cut

  void SetComboLegs(bool isOn) const {
    Actor& actor = *owner->actor;
    actor.SetFloat(Actor::hash_float_upper_motion_speed, isOn ? Tuning().upperMotionSpeed : 1);
    actor.SetFloat(Actor::hash_float_lower_motion_speed, isOn ? Tuning().lowerMotionSpeed : 1);
    if (!actor.animator) return;
    // The two leg layers swap their weights, so just one of them moves the legs.
    actor.animator->SetLayerWeight(LegsLayer, isOn ? 0 : 1);
    actor.animator->SetLayerWeight(ComboLegsLayer, isOn ? 1 : 0);
  }

  int32_t comboNumber = GuardNumber;
  int32_t serverComboNumber = GuardNumber;
  bool isCutMissed = false;
  bool attackEnable = false;                      // a new clip has begun, and has not hit yet
  const HeroAttackEvent* pendingEvent = nullptr;  // it lies in the actor's event asset
  int32_t notAcceptFireFrameCount = 0;
};

class WeaponKatanaServer final : public WeaponKatanaShared {
  void OnAttack(const HeroAttackEvent& event) override {
    const KatanaData::AttackInfo& cut = Cut();
    const Vec3 position = owner->timelineEventHandler->GetEventWorldPosition(event).position;
    // The cut's own rotation comes second, so it turns the volume in the frame of the aim. Bots
    // cut along the plain aim.
    const Quat rotation = ServerShotRotation(position) * (owner->IsBot() ? Quat() : cut.rotation);

    const Ref<AttackServer> volume = TakeCut(cut, position, rotation);
    volume->SetShape(cut.shape, position, rotation, Range(), cut.radiusOrWidth, cut.angleOrHeight);
    // The data says what a cut goes through, and the volume what stops it, so both flags are
    // reversed.
    volume->isHitOnlyVisibleOne = !cut.penetrateStage;
    volume->isHitOnlyNearestOne = !cut.penetratePlayer;
  }
};

class WeaponKatanaClient final : public WeaponKatanaShared {
 public:
  void UpdateAimIntel(KeyInput& key, float deltaTime) override {
    WeaponKatanaShared::UpdateAimIntel(key, deltaTime);
    AimAtReticle(owner->GetAimTargetPosition());
  }

 private:
  void OnAttack(const HeroAttackEvent& event) override {
    KickCamera();
    const Vec3 position = owner->timelineEventHandler->GetEventWorldPosition(event).position;
    // The effects fly to the point that the cut reaches along the aim: with a range of 3, that is
    // 3 m from the event's position.
    const Vec3 end = position + owner->localCurrentKey.GetAttackRotation() * Vec3(0, 0, Range());

    TimelineEventHandler& events = *owner->timelineEventHandler;
    for (const std::string& suffix : events.FxSuffixes(event)) {
      MoveToTarget::Launch(events.CreateEffect(event, EffectManager::VariantOf(event.name, suffix)), end);
    }
  }
};

const RegisteredSettings<KatanaData> katanaDataClass;
const WeaponKind<WeaponKatanaServer, WeaponKatanaClient> katanaKind(WeaponType::Katana, "katana");

}  // namespace

}  // namespace Qel
