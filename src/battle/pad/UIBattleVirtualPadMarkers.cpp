/*
 * Mirrors the state of the touch pad in its markers, once a frame and without changing the pad.
 * ShowFinger places the two touch points and fills the charge image from the pad's stroke.
 * ViewMode picks a single mode from the viewed player's state, and FrameStep switches the action
 * roots and the hint by it.
 */
#include "battle/pad/UIBattleVirtualPad.h"
#include "battle/player/PlayerShared.h"
#include "battle/player/states/PlayerStates.h"
#include "engine/fields/Fields.h"
#include "engine/ui/graphics/FillableGraphic.h"

namespace Qel {

// Draws what the pad on its object sees: where the finger went down and is now, how far its hold has charged, and what
// it is doing.
class UIBattleVirtualPadMarkers final : public Component {
 public:
  static constexpr int StepOrder = StepPlace::Hud;

  void Fields(FieldVisitor& f) override {
    f("touchPointBegin", touchPointBegin);
    f("touchPointCurrent", touchPointCurrent);
    f("imageTouchPointCharge", imageTouchPointCharge);
    f("colorChargeDefault", colorChargeDefault);
    f("colorChargeDoubleTap", colorChargeDoubleTap);
    f("colorChargeGangAction", colorChargeGangAction);
    f("curveLongTouchProgressFillAmount", curveLongTouchProgressFillAmount);
    f("rootCanActionMeleeAttack", rootCanActionMeleeAttack);
    f("rootActionDash", rootActionDash);
    f("rootActionGangActionCharging", rootActionGangActionCharging);
    f("rootActionAim", rootActionAim);
    f("rootHint", rootHint);
  }

  void FrameStep() override {
    ShowFinger();
    const TouchAreaViewMode mode = ViewMode();
    rootCanActionMeleeAttack->SetActive(mode == TouchAreaViewMode::CanMeleeAttack);
    rootActionDash->SetActive(mode == TouchAreaViewMode::Dash);
    rootActionGangActionCharging->SetActive(mode == TouchAreaViewMode::GangActionCharging);
    rootActionAim->SetActive(mode == TouchAreaViewMode::Aim);
    // The hint also stays during a dash, but goes for the other three modes and whenever the pad
    // is off.
    rootHint->SetActive(pad->IsActionPadEnabled() &&
                        (mode == TouchAreaViewMode::None || mode == TouchAreaViewMode::Dash));
  }

 private:
  enum class TouchAreaViewMode { None, CanMeleeAttack, Dash, GangActionCharging, Aim };

  // The pad must be on the same object, as the methods below use it without a check.
  void OnCreate() override { pad = object->Get<UIBattleVirtualPad>(); }

  void ShowFinger() const {
    using Status = UIBattleVirtualPad::LongTouchStatus;
    touchPointBegin->object->SetActive(pad->IsPressActorPad());
    // Follows the latched threshold, so the point stays visible when the finger comes back near
    // its start. The release clears that latch, which hides this point along with the first.
    touchPointCurrent->object->SetActive(pad->IsEnoughDragStartedActorPad());
    if (!pad->IsPressActorPad()) return;
    touchPointBegin->object->SetLocalPosition({pad->ActorPadPositionBegin(), 0});
    // The offset is added to the start: (10, 20) and (5, -5) give (15, 15).
    touchPointCurrent->object->SetLocalPosition({pad->ActorPadPositionBegin() + pad->GetActorPad(), 0});

    // Once a drag has ruled out the hold, there is no charge left to show.
    imageTouchPointCharge->SetEnabled(pad->GetLongTouchStatus() != Status::Invalidation);
    if (pad->IsGangActionTouchMode()) {
      imageTouchPointCharge->SetColor(colorChargeGangAction);
      imageTouchPointCharge->SetFillAmount(pad->ChargeOverlapFillAmount());
    } else {
      imageTouchPointCharge->SetColor(pad->IsDashTouchMode() ? colorChargeDoubleTap : colorChargeDefault);
      imageTouchPointCharge->SetFillAmount(curveLongTouchProgressFillAmount.Evaluate(pad->LongTouchProgress()));
    }
  }

  TouchAreaViewMode ViewMode() const {
    using enum TouchAreaViewMode;
    const Ref<PlayerShared> player = pad->TargetPlayer();
    // The tests run from the strongest to the weakest, and the first match wins: a knocked out
    // player shows nothing, and a dash hides an aim.
    if (!player || player->IsKnockOut()) return None;
    if (player->IsDashActionState()) return Dash;
    if (player->GetState() == PlayerStateId::Aim) {
      if (player->States().aim.CanMeleeAttack()) return CanMeleeAttack;
      // Lifting the finger here would hold the shot, so the aim mark goes out. A weapon that fires
      // anyway keeps it.
      return pad->IsFireCancelledOutside() && pad->IsTouchReleasedOutside() ? None : Aim;
    }
    // In the cancel area, or without enough to pay the cost, a charging player gets None, and an
    // enabled pad shows its hint again.
    const bool isCharging = player->GetState() == PlayerStateId::GangActionCharging && !pad->isInGangActionCancelArea;
    return isCharging && player->CanSpendGangActionCost() ? GangActionCharging : None;
  }

  Ref<RectTransform> touchPointBegin;
  Ref<RectTransform> touchPointCurrent;
  Ref<FillableGraphic> imageTouchPointCharge;
  Color colorChargeDefault;
  Color colorChargeDoubleTap;
  Color colorChargeGangAction;
  Curve curveLongTouchProgressFillAmount = Curve::Through({{0, 0}, {1, 1}});
  Ref<SceneObject> rootCanActionMeleeAttack;
  Ref<SceneObject> rootActionDash;
  Ref<SceneObject> rootActionGangActionCharging;
  Ref<SceneObject> rootActionAim;
  Ref<SceneObject> rootHint;  // makes way for the figure, which stands there while it aims

  Ref<UIBattleVirtualPad> pad;
};

const Registered<UIBattleVirtualPadMarkers> registered;

}  // namespace Qel
