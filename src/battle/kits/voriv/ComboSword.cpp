// Voriv's gang action is a chain of up to four cuts, which opens with a lunge if his target is far. The animator plays
// the whole chain, and the weapon ends it at the first cut for which the button has not been pressed again.

#include "actor/Actor.h"
#include "battle/attack/AttackServer.h"
#include "battle/kits/common/ChargedAction.h"
#include "battle/kits/common/KitTools.h"
#include "battle/kits/common/StateMachine.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerState.h"
#include "core/helpers/Vectors.h"
#include "engine/assets/Settings.h"
#include "engine/fields/Fields.h"
#include "engine/physics/ColliderShape.h"
#include "render/indicators/FxFieldArea.h"

namespace Qel {

namespace {

// The order is the index into ComboSwordData::cuts. The far opening takes place 1, so the
// animator's cut 1 is Combo01 at place 2.
enum class SwordCut { Combo00, Combo00_far, Combo01, Combo02, Combo03 };

// The outer box only finds and previews, while each cut strikes with a box of its own.
struct ComboSwordData : ChargedActionData {
  struct AttackInfo : CutData {
    void Fields(FieldVisitor& f) {
      CutData::Fields(f);
      f("homingMoveSpeed", homingMoveSpeed);
      f("range", range);
      f("width", width);
      f("height", height);
    }

    float homingMoveSpeed = 0;  // how he speeds up while his target is out of range
    float range = 0;
    float width = 0;
    float height = 0;
  };

  void Fields(FieldVisitor& f) {
    ChargedActionData::Fields(f);
    f("range", range);
    f("width", width);
    f("height", height);
    f("stingerMinDistance", stingerMinDistance);
    f("stingerForce", stingerForce);
    f("combo00", cuts[0]);
    f("combo00_far", cuts[1]);
    f("combo01", cuts[2]);
    f("combo02", cuts[3]);
    f("combo03", cuts[4]);
  }

  float range = 0;  // these three give the box in which it finds its target
  float width = 0;
  float height = 0;
  float stingerMinDistance = 0;
  float stingerForce = 0;
  std::array<AttackInfo, 5> cuts;  // by SwordCut
};

class WeaponComboSwordShared : public ChargedAction, public StateMachine<SwordCut> {
 public:
  float Range() const override { return Tuning().range; }
  bool IsChain() const override { return true; }

  // Clears both counts, because IsFireEnd compares them. A lastInputId of -1 lets any press with
  // an id from 0 up count. Without a target he opens with the near cut.
  void StartFireState() override {
    constexpr int ComboActionType = 2;
    curComboCount = reservedComboCount = 0;
    lastInputId = -1;
    comboTarget = SearchTarget();
    const bool isFar = comboTarget && IsDistanceGreater(owner->GetOwnerPosition(), comboTarget->GetAimTargetPosition(),
                                                        Tuning().stingerMinDistance);
    SetState(isFar ? State::Combo00_far : State::Combo00);
    stateTime = 0;
    owner->actor->SetInteger(Actor::hash_int_action_type, ComboActionType);
    owner->actor->SetBool(Actor::hash_bool_is_far, isFar);
    // Pushes once, along his facing and not towards the target.
    if (isFar) owner->motion.forceVelocity += owner->object->Forward() * Tuning().stingerForce;
  }

  // A value of 0 leaves the opening cut as it is, near or far; 2 becomes place 3, Combo02.
  void OnTimelineEventAnimation(int32_t motionValue) override {
    curComboCount = motionValue;
    if (motionValue >= 1 && motionValue <= 3) SetState(static_cast<State>(motionValue + 1));
  }

  // Counts each press once by its id, however many frames report it: ids 5, 5 and 6 add two. Older
  // ids are passed over.
  void UpdateFireIntel(KeyInput& key, float) override {
    if (!key.isInputGangAction || key.gangActionInputId <= lastInputId) return;
    lastInputId = key.gangActionInputId;
    ++reservedComboCount;
  }

  // Closes in only while the target is valid and beyond the range of the present cut, which may
  // differ from the range of the search.
  void UpdateFireAction(const KeyInput&, float deltaTime) override {
    stateTime += deltaTime;
    if (!comboTarget || !comboTarget->IsValidAimTarget()) return;
    if (IsDistanceGreater(owner->GetOwnerPosition(), comboTarget->GetOwnerPosition(), Cut().range)) {
      owner->motion.moveVelocity += owner->object->Forward() * (Cut().homingMoveSpeed * deltaTime);
    }
  }

  // The chain goes on while the presses keep up with the cuts. With one press, cut 1 plays on, and
  // the event of cut 2 ends the action, since 1 < 2. With none, the first cut plays to 0.95 of its
  // clip. If presses wait before the last cut, the clip's end does not stop him, as the animator
  // has yet to move on.
  bool IsFireEnd() const override {
    constexpr float ShortestAction = 0.5f;
    constexpr float LongestCut = 5;
    if (owner->CurrentState()->actionTimer < ShortestAction) return false;
    // The time limit ends a chain whose next event does not come.
    if (reservedComboCount < curComboCount || stateTime > LongestCut) return true;
    if (owner->actor->GetAnimationNormalizedTime() < 0.95f) return false;
    return GetState() == State::Combo03 || reservedComboCount == 0;
  }

  void EndFireState() override { owner->actor->ResetTrigger(Actor::hash_trg_state_gang_action_end); }

 protected:
  const ComboSwordData& Tuning() const { return RecordOf<ComboSwordData>(*this); }
  const ComboSwordData::AttackInfo& Cut() const { return Tuning().cuts[static_cast<size_t>(GetState())]; }

 private:
  Ref<PlayerShared> SearchTarget() const {
    const ComboSwordData& data = Tuning();
    const RigidPose start{owner->GetOwnerPosition(), owner->GetOwnerRotation()};
    return FindTargetAhead(*owner, start, {data.width, data.height, data.range}, 360).As<PlayerShared>();
  }

  Ref<PlayerShared> comboTarget;
  int32_t curComboCount = 0;  // the cut that the animator has reached, from 0
  int32_t reservedComboCount = 0;
  int32_t lastInputId = -1;
};

class WeaponComboSwordServer final : public WeaponComboSwordShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override {
    // The event may arrive after he has left the action, and must strike nothing then.
    if (owner->GetState() != PlayerStateId::GangAction) return;
    const ComboSwordData::AttackInfo& cut = Cut();
    blade = TakeCut(cut, owner->CenterPosition(), owner->GetOwnerRotation());
    blade->attackParam.range = 0;
    blade->attackParam.hitSpot = HitSpot::DoNotCheck;
    blade->SetShapeBox(owner->CenterPosition(), owner->GetOwnerRotation(), {cut.width, cut.height, cut.range},
                       AttackServer::BoxCenter::Ahead);
    owner->onAttack();
  }

  // The lunge and the homing move him during a cut, so the volume is set to his pose after each
  // step.
  void UpdateFireAction(const KeyInput& key, float deltaTime) override {
    WeaponComboSwordShared::UpdateFireAction(key, deltaTime);
    if (blade) blade->object->SetPose(owner->CenterPosition(), owner->GetOwnerRotation());
  }

  // Takes the volume away too when the chain stops in the middle of a cut.
  void EndFireState() override {
    WeaponComboSwordShared::EndFireState();
    blade.End();
  }

 private:
  HeldVolume blade;
};

class WeaponComboSwordClient final : public WeaponComboSwordShared {
 public:
  void OnTimelineEventSkill(const HeroAttackEvent&) override { owner->onAttack(); }

 private:
  // Shows the box of the search, not that of any one cut.
  void BeginPreview(FxFieldArea& area) override { area.SetSquare(Tuning().range, Tuning().width); }
};

const RegisteredSettings<ComboSwordData> comboSwordDataClass;
const WeaponKind<WeaponComboSwordServer, WeaponComboSwordClient> comboSwordKind(WeaponType::ComboSword, "comboSword",
                                                                                WeaponKindEntry::Start::Replayed);

}  // namespace

}  // namespace Qel
