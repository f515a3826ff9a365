/*
 * Turns the pointer events of two pads into the gestures of a battle. The pointer handlers record
 * a finger's stroke in `actor` or `camera`, send camera turns during a drag and raise flicks on
 * release. FrameStep reads the actor stroke to time the hold and to send the walk and dash state.
 * Releases and cancels on the actor pad both end in EndActorTouch, which resets the stroke before
 * it raises the exit event. Both layouts are wired at creation, and ShowPads switches between them
 * as the screen or the disable flags change.
 */
#include "battle/pad/UIBattleVirtualPad.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "battle/weapons/Weapon.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/KeyFingers.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/events/EventTrigger.h"
#include "shell/settings/AccountManager.h"
#include "shell/settings/InputSettings.h"
#include "shell/storage/LocalSaveData.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const Registered<UIBattleVirtualPad> registered;

// Kept between runs, or the first drag of each battle would walk for a player who uses the keys.
struct PadDevices : LocalSaveData<PadDevices> {
  static constexpr std::string_view SaveDataKey = "PadDevices";
  void Fields(FieldVisitor& f) { f("hasWalkedByKeys", hasWalkedByKeys); }

  bool hasWalkedByKeys = false;
};

const InputSettings::VirtualPad& Tuning() { return InputSettings::Current().virtualPad; }
const Config::Input& PlayerSettings() { return AccountManager::I()->config.input; }

float ShorterScreenSide() {
  const Vec2 screen = Screen::I()->Size();
  // Pixels are divided by this side, so the floor of 1 rules out a division by zero.
  return std::max(std::min(screen.x, screen.y), 1.0f);
}

// The drag on the camera pad, in pixels, that turns the view so many degrees to the right.
Vec2 DragThatTurns(float degrees) {
  const Config& settings = AccountManager::I()->config;
  const float speed = InputSettings::Current().TouchRotationSpeed(settings);
  // OnDragCameraPad divides by the same side, so the screen's size cancels out. At a speed of 180
  // on a side of 1080, 90 degrees need a drag of -540 pixels, or 540 if yaw is inverted.
  return {(settings.camera.isInverseRotationYaw ? degrees : -degrees) / speed * ShorterScreenSide(), 0};
}

}  // namespace

bool UIBattleVirtualPad::Stroke::IsFlick(float acceptTime, float minSpeed, float minLength) const {
  const double seconds = Time::Real() - beginTime;
  const float length = glm::length(Offset());
  // Speed is the straight distance over the whole touch. It is compared by multiplying, so a
  // release at 0 seconds divides by nothing. At a minimum speed of 500, a touch of 0.2 seconds
  // must cover 100 units.
  return seconds < acceptTime && length >= minSpeed * seconds && length >= minLength;
}

Vec2 UIBattleVirtualPad::GetGyroRotationXY(const Quat& attitude) {
  Quat leftHanded = attitude;
  leftHanded.z = -attitude.z;
  leftHanded.w = -attitude.w;
  const Vec3 forward = FromEuler({90, 0, 0}) * leftHanded * Axis::Forward;
  // Rounding can push y slightly past 1, where asin has no result, hence the clamp. Pitch grows
  // downwards: an identity attitude turns forward to (0, -1, 0), which gives 90.
  return {-Degrees(std::asin(std::clamp(forward.y, -1.0f, 1.0f))), Degrees(std::atan2(forward.x, forward.z))};
}

void UIBattleVirtualPad::Layout::Fields(FieldVisitor& f) {
  f("actorPad", actorPad);
  f("cameraPad", cameraPad);
  f("touchAreaParent", touchAreaParent);
}

void UIBattleVirtualPad::Fields(FieldVisitor& f) {
  f("portrait", portrait);
  f("landscape", landscape);
  f("rootTouchArea", rootTouchArea);
  f("disableFlagActionPad", disableFlagActionPad);
  f("disableFlagCameraPad", disableFlagCameraPad);
}

void UIBattleVirtualPad::OnCreate() {
  Listen(portrait);
  Listen(landscape);
  hasWalkedByKeys = PadDevices::Load().hasWalkedByKeys;
  Screen::I()->reshaped.Add(this, &UIBattleVirtualPad::ShowPads);
  Application::I()->pausedChanged.Add(this, &UIBattleVirtualPad::EndAll);
  AccountManager::AddConfigEventListener(this);
  AccountManager::I()->CallConfigChanged(this);
  ShowPads();
}

void UIBattleVirtualPad::Listen(const Layout& layout) {
  layout.actorPad->onPointerDown.Add(this, [this](const PointerEvent& event) {
    IsLook(event) ? OnPointerDownCameraPad(event) : OnPointerDownActorPad(event, TouchKind::Ordinary);
  });
  layout.actorPad->onDrag.Add(this, [this](const PointerEvent& event) {
    if (IsLook(event)) return OnDragCameraPad(event);
    // A thumb that has rested through a gang action takes the pad up again as it moves.
    if (!IsPressActorPad()) OnPointerDownActorPad(event, TouchKind::Ordinary);
    // If the pad is off or another finger holds it, the press above was refused and this call
    // returns at its check of the finger.
    OnDragActorPad(event);
  });
  const auto lift = [this](const PointerEvent& event) {
    IsLook(event) ? OnPointerUpCameraPad(event) : OnPointerUpActorPad(event);
  };
  // A finger that sends both of these events ends its touch once, because the first call clears
  // fingerId and the second then finds no match.
  layout.actorPad->onPointerUp.Add(this, lift);
  layout.actorPad->onEndDrag.Add(this, lift);  // that thumb sends no other end
  layout.cameraPad->onPointerDown.Add(this, &UIBattleVirtualPad::OnPointerDownCameraPad);
  layout.cameraPad->onDrag.Add(this, &UIBattleVirtualPad::OnDragCameraPad);
  layout.cameraPad->onPointerUp.Add(this, &UIBattleVirtualPad::OnPointerUpCameraPad);
  layout.cameraPad->onEndDrag.Add(this, &UIBattleVirtualPad::OnPointerUpCameraPad);

  const Ref<KeyStick> keys = layout.actorPad->object->Get<KeyStick>();
  const Ref<MouseDrag> mouse = layout.cameraPad->object->Get<MouseDrag>();
  if (keys && mouse) keys->onTurn.Add(this, [mouse](float degrees) { mouse->Swipe(DragThatTurns(degrees)); });
}

void UIBattleVirtualPad::OnConfigChanged(const Config& config) {
  // A rate of 0.25 between 100 and 300 gives 150. Only the portrait area moves.
  const float y = Lerp(Tuning().touchAreaYPositionMin, Tuning().touchAreaYPositionMax, config.ui.touchAreaPositionRate);
  portrait.touchAreaParent->SetAnchoredPosition({0, y});
}

const UIBattleVirtualPad::Layout& UIBattleVirtualPad::CurrentLayout() const {
  return Screen::I()->Orientation() == ScreenOrientation::Portrait ? portrait : landscape;
}

void UIBattleVirtualPad::ShowPads() {
  const Layout& current = CurrentLayout();
  for (const Layout* layout : {&portrait, &landscape}) {
    layout->actorPad->object->SetActive(layout == &current && !UI::Any(disableFlagActionPad));
    layout->cameraPad->object->SetActive(layout == &current && !UI::Any(disableFlagCameraPad));
  }
  rootTouchArea->object->SetActive(!UI::Any(disableFlagActionPad));
  // The ring is shared by both layouts, so it moves under the current one and returns to that
  // parent's anchor.
  rootTouchArea->object->SetParent(current.touchAreaParent->object, Keep::LocalPose);
  rootTouchArea->SetAnchoredPosition({});
}

void UIBattleVirtualPad::SetEnableActionPad(bool enable, UI::DisableFlag reason) {
  const bool wasHidden = UI::Any(disableFlagActionPad);
  UI::Set(disableFlagActionPad, reason, !enable);
  // Must come before CancelActorPad, which forgets the finger and its double tap. It runs for the
  // first reason only, since a second one would find the stroke empty and erase the remembered
  // finger.
  if (!wasHidden && !enable) dashingFinger = IsDashTouchMode() ? actor.fingerId : std::nullopt;
  if (!enable) CancelActorPad();
  ShowPads();
  // With two reasons set, lifting one stops here. The pad comes back when the last is lifted.
  if (!wasHidden || UI::Any(disableFlagActionPad)) return;

  // A thumb that rests there already walks, aims or dashes on at once.
  if (dashingFinger && !Input::I()->FindTouch(*dashingFinger)) dashingFinger.reset();
  EventSystem::I()->TakePointers(CurrentLayout().actorPad->object);
}

void UIBattleVirtualPad::SetEnableCameraPad(bool enable, UI::DisableFlag reason) {
  UI::Set(disableFlagCameraPad, reason, !enable);
  if (!enable) camera.fingerId.reset();
  ShowPads();
}

void UIBattleVirtualPad::EndAll() {
  camera.fingerId.reset();
  CancelActorPad();
}

void UIBattleVirtualPad::RemoveListeners(const Object* owner) {
  // An event added to the class must be added to this list too, or its listeners outlive this
  // call.
  for (EventBase* event : std::initializer_list<EventBase*>{
           &InputActorPadVector, &InputActorPadFlick, &InputActorPadLongTouchEnter, &InputActorPadLongTouchExit,
           &InputCameraPadFlick, &InputCameraPadDelta, &InputGyroDelta, &OnDeckDisableLongTouch}) {
    event->Remove(owner);
  }
}

Vec2 UIBattleVirtualPad::ToPadUnits(Vec2 screenPoint) const {
  return Rectangle().ScreenToLocal(screenPoint).value_or(Vec2());
}

// --- The actor pad ---

void UIBattleVirtualPad::OnPointerDownActorPad(const PointerEvent& event, TouchKind kind) {
  if (UI::Any(disableFlagActionPad)) return;
  // Read before CancelActorPad below, which resets the status.
  const bool endsLongTouch = actor.status == LongTouchStatus::Entered;
  if (IsPressActorPad()) {
    if (kind != TouchKind::GangAction || IsGangActionTouchMode()) return;
    CancelActorPad();
  }
  const Vec2 point = ToPadUnits(event.position);
  const double now = Time::Real();
  actor = {{event.pointerId, now, point, point}, kind, LongTouchStatus::Touching};
  // The interval runs from press to press: with 0.3 seconds allowed, presses at 10.0 and 10.2 make
  // a double tap. The exchange stands first so that any accepted press uses up dashingFinger,
  // whichever finger made it.
  actor.isDoubleTap = std::exchange(dashingFinger, std::nullopt) == event.pointerId ||
                      (lastTapTime && now - *lastTapTime <= Tuning().continuousTapAcceptTime);
  actor.hasEndedLongTouch = endsLongTouch;
  lastTapTime = now;
  isInGangActionCancelArea = false;
}

void UIBattleVirtualPad::OnDragActorPad(const PointerEvent& event) {
  if (actor.fingerId != event.pointerId) return;
  actor.isDragging = true;
  actor.position = ToPadUnits(event.position);
  const float threshold = IsDashTouchMode() ? Tuning().dashDragDistance : Tuning().walkDragDistance;
  // This flag follows the finger back, while hasReachedThreshold stays set until the touch ends.
  // With a threshold of 30, offsets of 10, 35 and 20 give false, true, false here and false, true,
  // true there.
  actor.isBeyondThreshold = glm::length(actor.Offset()) >= threshold;
  actor.hasReachedThreshold |= actor.isBeyondThreshold;
  actor.isOutside = !CurrentLayout().actorPad->object->Get<RectTransform>()->ContainsScreenPoint(event.position);
}

void UIBattleVirtualPad::OnPointerUpActorPad(const PointerEvent& event) {
  if (actor.fingerId != event.pointerId) return;
  if (event.isCancelled) return CancelActorPad();

  actor.position = ToPadUnits(event.position);
  // A rate of 0 asks for the distance of the highest sensitivity and 1 for that of the lowest.
  // Between 40 and 120, a rate of 0.5 gives 80.
  const float minLength = Lerp(Tuning().flickDistanceOfHighestSensitivity, Tuning().flickDistanceOfLowestSensitivity,
                               PlayerSettings().flickDistanceRate);
  const bool isFlick = actor.IsFlick(Tuning().flickAcceptTime, Tuning().flickSpeedMin, minLength);
  if (isFlick) InputActorPadFlick(actor.Offset());
  // A short aim or a gang action is no tap either, or the walk that follows it would be a dash.
  if (isFlick || (actor.status == LongTouchStatus::Entered && !IsDashTouchMode())) lastTapTime.reset();
  // Both flags are copied into the exit before EndActorTouch clears them.
  EndActorTouch({actor.isOutside, isInGangActionCancelArea});
}

void UIBattleVirtualPad::CancelActorPad() {
  if (!IsPressActorPad()) return;
  lastTapTime.reset();
  EndActorTouch({.isTouchReleasedOutside = true, .isInGangActionCancelArea = true});
}

void UIBattleVirtualPad::EndActorTouch(const LongTouchExit& exit) {
  const bool wasEntered = actor.status == LongTouchStatus::Entered;
  // Begin and position survive for GetActorPad, and all else returns to its defaults. Clearing
  // before the event means a listener sees the pad released, and a CancelActorPad from inside it
  // does nothing.
  actor = {{.begin = actor.begin, .position = actor.position}};
  isInGangActionCancelArea = false;
  if (wasEntered) InputActorPadLongTouchExit(exit);
  OnDeckDisableLongTouch(false);
}

float UIBattleVirtualPad::HoldTime() const {
  if (IsGangActionTouchMode()) return Tuning().toGangActionLongTouchTime;
  return IsDashTouchMode() ? Tuning().toDashLongTouchTime : Tuning().toAimingLongTouchTime;
}

float UIBattleVirtualPad::LongTouchProgress() const {
  // A hold time of 0 counts as full instead of dividing by zero.
  return HoldTime() > 0 ? Clamp01(actor.heldSeconds / HoldTime()) : 1;
}

bool UIBattleVirtualPad::IsLook(const PointerEvent& event) const {
  return event.pointerId == MouseFinger && isMouseForLooking;
}

void UIBattleVirtualPad::FrameStep() {
  if (const auto keys = CurrentLayout().actorPad->object->Get<KeyStick>()) {
    // The keys' own finger waits while a gang action has the pad, and presses anew afterwards.
    keys->SetEnabled(!IsGangActionTouchMode());
    // The exchange runs only once the keys steer, and it lets the save happen a single time.
    if (keys->IsSteered() && !std::exchange(hasWalkedByKeys, true)) PadDevices{.hasWalkedByKeys = true}.Save();
  }
  if (!Input::I()->FindTouch(MouseFinger)) isMouseForLooking = hasWalkedByKeys;  // never in the middle of a drag
  if (PlayerSettings().isUseGyro && Input::I()->gyroscopeEnabled) InputGyroDelta(Vec2(Input::I()->RotationRate()));

  // Comes before the vector is sent, so that a hold completed in this frame already counts in it.
  StepLongTouch();
  const bool isEntered = actor.status == LongTouchStatus::Entered;
  // Before the hold is complete, a drag that once passed the threshold walks on even if the finger
  // returns. Afterwards, returning stops the walk. Direction and distance keep their values after
  // a release, so the two flags alone tell whether there is input.
  InputActorPadVector({isEntered ? actor.isBeyondThreshold : actor.hasReachedThreshold, isEntered && IsDashTouchMode(),
                       GetActorPadDirection(), GetActorPadDistance()});
  StepDeckDisableLongTouch();
}

void UIBattleVirtualPad::StepLongTouch() {
  if (actor.status == LongTouchStatus::Entered) {
    // True on the way out and on the way back in. As wasOutside is updated only after the hold is
    // complete, a finger already outside by then counts as crossing in the next frame.
    const bool hasCrossedEdge = std::exchange(actor.wasOutside, actor.isOutside) != actor.isOutside;
    if (hasCrossedEdge && !IsDashTouchMode() && IsFireCancelledOutside()) {
      UIManager::I()->PlayVibration(UIManager::VibrationKind::VeryShort);
    }
  }
  if (actor.status != LongTouchStatus::Touching) return;
  // Dragging rules out an aim until the next press, but a dash or a gang action goes on charging
  // while the finger moves.
  if (actor.isBeyondThreshold && !actor.isDoubleTap && !IsGangActionTouchMode()) {
    actor.status = LongTouchStatus::Invalidation;
    return;
  }
  // The end of an aim needs a frame of its own, or the player would aim on.
  if (std::exchange(actor.hasEndedLongTouch, false)) return;
  actor.heldSeconds += Time::Delta();
  // With a hold time of 0.5 and frames of 0.25 seconds, the second counted frame enters.
  if (actor.heldSeconds < HoldTime()) return;
  actor.status = LongTouchStatus::Entered;
  InputActorPadLongTouchEnter(IsDashTouchMode(), IsGangActionTouchMode());
}

void UIBattleVirtualPad::StepDeckDisableLongTouch() {
  const float limit = Tuning().deckDisableLongTouchTime;
  // Reaching the limit ends the count, so the event is raised at most once a touch. One drag event
  // stops the count until the next press, even if the finger then rests.
  if (!IsPressActorPad() || actor.isDragging || actor.stillSeconds >= limit) return;
  actor.stillSeconds += Time::Delta();
  if (actor.stillSeconds >= limit && !IsDashTouchMode()) OnDeckDisableLongTouch(true);
}

Ref<PlayerShared> UIBattleVirtualPad::TargetPlayer() const {
  return battle && battle->cockpit ? battle->cockpit->targetPlayer : nullptr;
}

bool UIBattleVirtualPad::IsFireCancelledOutside() const {
  const Ref<PlayerShared> player = TargetPlayer();
  return player && !player->status.weapons.empty() && player->status.weapons[0] &&
         player->status.weapons[0]->IsFireCancelOutsideVirtualPad();
}

// --- The camera pad ---

// The newest finger has the pad, so a resting thumb can't block it.
void UIBattleVirtualPad::OnPointerDownCameraPad(const PointerEvent& event) {
  const Vec2 point = ToPadUnits(event.position);
  // Replacing the whole stroke makes the earlier finger's drags and release fail their id checks.
  camera = {event.pointerId, Time::Real(), point, point};
}

void UIBattleVirtualPad::OnDragCameraPad(const PointerEvent& event) {
  // A finger still down after the pad was let go, by EndAll or by a newer finger's release, starts
  // a new stroke here as it moves.
  if (!IsPressCameraPad()) OnPointerDownCameraPad(event);
  if (camera.fingerId != event.pointerId) return;
  camera.position = ToPadUnits(event.position);
  // Drag events without movement must not count as turning, or IsTurningCamera would stay true for
  // a resting finger.
  if (event.delta != Vec2()) lastCameraTurn = Time::Real();
  InputCameraPadDelta(event.delta / ShorterScreenSide());
}

bool UIBattleVirtualPad::IsTurningCamera() const {
  constexpr double RestSeconds = 0.2;
  return IsPressCameraPad() && Time::Real() - lastCameraTurn < RestSeconds;
}

void UIBattleVirtualPad::OnPointerUpCameraPad(const PointerEvent& event) {
  if (camera.fingerId != event.pointerId) return;
  // Clears the finger alone, so the offset can still be measured below. A cancelled touch leaves
  // without a flick.
  camera.fingerId.reset();
  if (event.isCancelled) return;

  camera.position = ToPadUnits(event.position);
  const float minLength = Lerp(Tuning().turnDragDistanceOfHighestSensitivity,
                               Tuning().turnDragDistanceOfLowestSensitivity, PlayerSettings().turnDragDistanceRate);
  if (DirectionAngle(camera.Offset()) >= Tuning().turnInputDegree &&
      camera.IsFlick(Tuning().turnAcceptTime, Tuning().turnFlickSpeedMin, minLength)) {
    InputCameraPadFlick(camera.Offset());
  }
}

}  // namespace Qel
