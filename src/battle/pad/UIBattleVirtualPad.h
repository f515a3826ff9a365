#pragma once

#include <optional>

#include "core/StepOrder.h"
#include "engine/object/Event.h"
#include "engine/ui/layout/UiComponent.h"
#include "shell/settings/IConfigEventHandler.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

class EventTrigger;
class PlayerShared;
class StateBattle;
struct PointerEvent;

// The touch surface of a battle. It turns fingers into gestures and raises them as events, which the cockpit turns into
// the player's keys. On the actor pad, one finger drags (walk), rests (aim), taps and presses again (dash) or flicks
// (dodge). On the camera pad, one finger drags or flicks. Lengths are in the pad's units, and InputSettings has every
// threshold. A touch that is cancelled never counts as a tap, a flick or a release that fires. Once the player has
// walked by keys, the mouse drags the camera wherever it is pressed.
class UIBattleVirtualPad final : public UiComponent, public IConfigEventHandler {
 public:
  static constexpr int StepOrder = StepPlace::Pad;

  // The deck's gang action button drives the actor pad too, and takes it over from an ordinary touch.
  enum class TouchKind { Ordinary, GangAction };
  // A touch is Invalidated for good if it is dragged before it has rested long enough.
  enum class LongTouchStatus { None, Touching, Entered, Invalidation };

  struct ActorPadVector {
    bool isInputWalk = false;
    bool isInputDash = false;
    Vec2 direction;  // of length 1, or zero
    float distance = 0;
  };
  struct LongTouchExit {
    bool isTouchReleasedOutside = false;
    bool isInGangActionCancelArea = false;
  };

  // The pitch and the yaw, in degrees, at which a device with this attitude of its gyroscope points.
  static Vec2 GetGyroRotationXY(const Quat& attitude);

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;
  void OnConfigChanged(const Config& config) override;

  // Each pad works while it has no reason to be off.
  void SetEnableActionPad(bool enable, UI::DisableFlag reason);
  void SetEnableCameraPad(bool enable, UI::DisableFlag reason);
  bool IsActionPadEnabled() const { return !UI::Any(disableFlagActionPad); }
  // Cancels the touches on both pads.
  void EndAll();
  // From all of its events.
  void RemoveListeners(const Object* owner);

  // The events of any other finger than the one that holds the pad are ignored.
  void OnPointerDownActorPad(const PointerEvent& event, TouchKind kind);
  void OnDragActorPad(const PointerEvent& event);
  void OnPointerUpActorPad(const PointerEvent& event);
  void CancelActorPad();

  bool IsPressActorPad() const { return actor.fingerId.has_value(); }
  bool IsPressCameraPad() const { return camera.fingerId.has_value(); }
  // Not while the finger rests there, as the mouse's does whenever its button is held.
  bool IsTurningCamera() const;
  bool IsGangActionTouchMode() const { return IsPressActorPad() && actor.kind == TouchKind::GangAction; }
  bool IsDashTouchMode() const { return IsPressActorPad() && actor.isDoubleTap && !IsGangActionTouchMode(); }
  bool IsEnoughDragStartedActorPad() const { return actor.hasReachedThreshold; }
  bool IsTouchReleasedOutside() const { return actor.isOutside; }
  LongTouchStatus GetLongTouchStatus() const { return actor.status; }
  // How much of its hold time the touch has rested, from 0 to 1.
  float LongTouchProgress() const;
  Vec2 ActorPadPositionBegin() const { return actor.begin; }
  // From the press to the finger. It keeps its last value after the release.
  Vec2 GetActorPad() const { return actor.Offset(); }
  Vec2 GetActorPadDirection() const { return Normalized(actor.Offset()); }
  float GetActorPadDistance() const { return glm::length(actor.Offset()); }
  Vec2 GetCameraPadDirection() const { return IsPressCameraPad() ? Normalized(camera.Offset()) : Vec2(); }

  // The player whom the battle's cockpit shows. May be empty.
  Ref<PlayerShared> TargetPlayer() const;
  // Whether that player's weapon holds its shot when the finger lifts outside the actor pad.
  bool IsFireCancelledOutside() const;

  // The charge of the gang action, which the ring shows in place of the hold time.
  void SetChargeOverlapFillAmount(float fillAmount) { gangActionCharge = fillAmount; }
  float ChargeOverlapFillAmount() const { return gangActionCharge; }

  Ref<StateBattle> battle;
  bool isInGangActionCancelArea = false;  // the deck writes it

  Event<const ActorPadVector&> InputActorPadVector;  // every frame
  Event<Vec2> InputActorPadFlick;
  Event<bool, bool> InputActorPadLongTouchEnter;  // whether it is a dash, and whether it is a gang action
  Event<const LongTouchExit&> InputActorPadLongTouchExit;
  Event<Vec2> InputCameraPadFlick;
  Event<Vec2> InputCameraPadDelta;  // in shares of the screen's shorter side
  Event<Vec2> InputGyroDelta;       // radians a second about x and y
  Event<bool> OnDeckDisableLongTouch;

 private:
  // One finger's way over a pad.
  struct Stroke {
    Vec2 Offset() const { return position - begin; }
    bool IsFlick(float acceptTime, float minSpeed, float minLength) const;

    std::optional<int> fingerId;  // while it is down
    double beginTime = 0;
    Vec2 begin;
    Vec2 position;
  };
  struct ActorStroke : Stroke {
    TouchKind kind = TouchKind::Ordinary;
    LongTouchStatus status = LongTouchStatus::None;
    bool hasEndedLongTouch = false;  // by taking the pad over, just now
    bool isDoubleTap = false;
    bool isDragging = false;
    bool hasReachedThreshold = false;
    bool isBeyondThreshold = false;
    bool isOutside = false;
    bool wasOutside = false;
    float heldSeconds = 0;
    float stillSeconds = 0;
  };
  // The pads of one way of holding the screen.
  struct Layout {
    void Fields(FieldVisitor& f);

    Ref<EventTrigger> actorPad;
    Ref<EventTrigger> cameraPad;
    Ref<RectTransform> touchAreaParent;
  };

  void OnCreate() override;
  void OnDisable() override { EndAll(); }
  void Listen(const Layout& layout);
  const Layout& CurrentLayout() const;
  void ShowPads();
  Vec2 ToPadUnits(Vec2 screenPoint) const;
  // Whether this pointer turns the camera even on the actor pad.
  bool IsLook(const PointerEvent& event) const;

  void EndActorTouch(const LongTouchExit& exit);
  float HoldTime() const;
  void StepLongTouch();
  void StepDeckDisableLongTouch();

  void OnPointerDownCameraPad(const PointerEvent& event);
  void OnDragCameraPad(const PointerEvent& event);
  void OnPointerUpCameraPad(const PointerEvent& event);

  Layout portrait;
  Layout landscape;
  Ref<RectTransform> rootTouchArea;  // the ring that marks the actor pad
  UI::DisableFlag disableFlagActionPad = UI::DisableFlag::None;
  UI::DisableFlag disableFlagCameraPad = UI::DisableFlag::None;

  ActorStroke actor;
  Stroke camera;
  double lastCameraTurn = -1;
  bool hasWalkedByKeys = false;
  bool isMouseForLooking = false;
  std::optional<double> lastTapTime;  // of the last press that another may continue
  std::optional<int> dashingFinger;   // the one that was dashing when the pad was hidden
  float gangActionCharge = 0;
};

}  // namespace Qel
