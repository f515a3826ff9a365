/*
 * Starts the interface and does its work in each frame. OnCreate assigns the cameras, then Setup
 * starts the task that loads the system's windows, and `ready` is set only once all three exist.
 * FrameStep first releases what lost owners held, then mends the modal layers, and handles the
 * back key last. OnStateExit drops what the finished state owned.
 */
#include "ui/framework/manager/UIManager.h"

#include "engine/base/Log.h"
#include "engine/fields/Fields.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/ui/canvas/Canvas.h"
#include "online/platform/DeviceUtility.h"
#include "shell/settings/AccountManager.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/system/UITipsWindow.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {
namespace {

const Registered<UIManager> registered;

bool LiesAboveTheBlur(UI::Canvas canvas) {
  return canvas == UI::Canvas::Modal || canvas == UI::Canvas::System || canvas == UI::Canvas::Debug;
}

int MillisecondsOf(UIManager::VibrationKind kind) {
  switch (kind) {
    case UIManager::VibrationKind::VeryShort: return 50;
    case UIManager::VibrationKind::Short: return 100;
    case UIManager::VibrationKind::ShortDouble: return 200;
  }
  return 0;
}

}  // namespace

UIManager::Place::Place(UI::Canvas canvas) : parent(UIManager::I()->GetCanvas(canvas)->object) {}

void UIManager::Fields(FieldVisitor& f) {
  f("canvases", canvases);
  f("templates", templates);
  f("nop", nop);
  f.Function("GoBack", &UIManager::GoBack);
}

void UIManager::OnCreate() {
  uiCamera = Camera::Named("UICamera");
  const Ref<Camera> modalCamera = Camera::Named("UICameraModal");
  // The index is the enum's value, so `canvases` must be listed in the order of UI::Canvas: 0 is
  // System, 5 is Modal.
  for (int i = 0; i < UI::CanvasCount; ++i) {
    canvases[i]->SetMode(Canvas::Mode::Camera, LiesAboveTheBlur(static_cast<UI::Canvas>(i)) ? modalCamera : uiCamera);
  }
}

void UIManager::Setup() {
  // A call during the start-up or after its success changes nothing. After a failure `ready` is
  // still false, so another call starts over.
  if (startUp.IsDone() && !ready) startUp = MakeWindows().EndWith(this);
}

template <class T>
Task<Ref<T>> UIManager::AddWindow(std::string path) {
  const Ref<T> window = co_await AddAsync<T>(UI::Canvas::System, path, this);
  if (!window) throw std::runtime_error("the template " + path + " is missing");
  co_return window;
}

Task<> UIManager::MakeWindows() {
  try {
    uiTransitionFade = co_await AddWindow<UITransitionFade>("UI/System/UITransitionFade");
    uiLoading = co_await AddWindow<UILoading>("UI/System/UILoading");
    uiTipsWindow = co_await AddWindow<UITipsWindow>("UI/System/UITipsWindow");
    uiTransitionFade->Begin({.time = 0});
    ready = true;
    if (nop) Vibration::Vibrate(MillisecondsOf(VibrationKind::ShortDouble));
  } catch (const std::exception&) {
    Log::Failure("the interface can't start");
    // The windows were added with this manager as their owner, so those made before the failure go
    // too, and another attempt doesn't leave duplicates.
    Remove(this);
  }
}

void UIManager::FrameStep() {
  ReleaseForLostOwners();
  // The flag is cleared before the mending, so a change noted meanwhile is handled in the next
  // frame instead of being lost.
  if (std::exchange(haveModalLayersChanged, false)) MendModalLayers();
  if (Input::I()->BackKeyReleased()) GoBack();
}

void UIManager::OnStateExit(const Object& state) {
  // Remove ends the state's private instances, and Unregister gives up its share in the registered
  // ones.
  Remove(&state);
  Unregister(&state);
}

Ref<Canvas> UIManager::GetCanvas(UI::Canvas canvas) const { return canvases.at(static_cast<size_t>(canvas)); }

bool UIManager::ChangeCanvas(SceneObject& moved, UI::Canvas canvas) const {
  const Ref<Canvas> target = GetCanvas(canvas);
  if (!target) return false;
  // The canvases' cameras are at different positions, so keeping the world position would move it off the screen.
  const Ref<Canvas> present = moved.GetInParents<Canvas>(Inactive::Include);
  // Below the root of its present canvas, the object's local pose is relative to the whole canvas
  // and can be reused on the target. With x 10 in an unscaled panel at x 200, it becomes 210 here
  // and stays 210 there.
  if (present) moved.SetParent(present->Root().object, Keep::WorldPose);
  moved.SetParent(target->object, present ? Keep::LocalPose : Keep::WorldPose);
  return true;
}

void UIManager::SetGraphicRaycasterEnable(UI::Canvas canvas, bool enable) const {
  if (const Ref<Canvas> target = GetCanvas(canvas)) target->SetTakesPointers(enable);
}

void UIManager::SetAllGraphicRaycasterEnable(bool enable) const {
  for (int i = 0; i < UI::CanvasCount; ++i) SetGraphicRaycasterEnable(static_cast<UI::Canvas>(i), enable);
}

void UIManager::PlayVibration(VibrationKind kind) const {
  if (AccountManager::I()->config.sound.isAllowVibration) Vibration::Vibrate(MillisecondsOf(kind));
}

}  // namespace Qel
