/*
 * Waits for the event that ends a step of a lesson. The step's condition id picks a row of a
 * table, and WaitForClearStep runs that row's function, which may poll once a frame, await a
 * signal from an object or hand on a wait of the overlay. Several waits add a frame after the
 * event, so that the next step starts on a settled scene. CheckTargetClick also changes the screen
 * while it waits, and puts it back on the way out.
 */
#include "tutorial/StepConditions.h"

#include "assets/ResourceManager.h"
#include "engine/base/Log.h"
#include "engine/scene/NameSearch.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/scroll/Scroller.h"
#include "tutorial/DisabledAwaiter.h"
#include "tutorial/ui/UITutorial.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/BaseView.h"
#include "ui/framework/screens/UICloseAwaiter.h"
#include "ui/framework/widgets/ButtonToggle.h"

namespace Qel {
namespace {

const Registered<DisabledAwaiter> registered;

Task<> NoCheck(TutorialStep, Ref<UITutorial>) { return {}; }

Task<> CheckExistObject(TutorialStep step, Ref<UITutorial>) {
  while (!FindObjectNamed(step.objectName)) co_await NextFrame();
}

Task<> CheckDisableObject(TutorialStep step, Ref<UITutorial>) {
  const Ref<SceneObject> found = FindObjectNamed(step.objectName);
  if (!found) co_return;
  co_await found->GetOrAdd<DisabledAwaiter>()->WaitForDestroy();
  co_await NextFrame();  // the next step must not begin while the scene is still disabling objects
}

// A screen that has no BaseView has no state to ask for, so it counts as open as soon as it is
// active.
bool IsScreenOpened(const std::string& path) {
  const Ref<SceneObject> screen = UIManager::I()->Find(path, nullptr);
  if (!screen || !screen->IsActive()) return false;
  const Ref<BaseView> view = screen->Get<BaseView>();
  return !view || view->State() == BaseView::ViewState::OPENED;
}

Task<> CheckOpenedUI(TutorialStep step, Ref<UITutorial>) {
  while (!IsScreenOpened(step.objectName)) co_await NextFrame();
  co_await NextFrame();
}

Task<> CheckClosedUI(TutorialStep step, Ref<UITutorial>) {
  const Ref<SceneObject> screen = UIManager::I()->Find(step.objectName, nullptr);
  if (!screen) co_return;
  co_await screen->GetOrAdd<UICloseAwaiter>()->WaitForClose();
  co_await NextFrame();
}

Task<> WaitForTapScreen(TutorialStep, Ref<UITutorial> overlay) { return overlay->WaitForTapScreen(); }

// The video goes on playing through the next steps, until its message closes.
Task<> WaitForVideoEnd(TutorialStep, Ref<UITutorial>) { co_await NextFrame(); }

Task<> WaitForFading(TutorialStep, Ref<UITutorial> overlay) { return overlay->WaitForFading(); }

Task<Ref<SceneObject>> CreateFromTemplate(std::string path) {
  const AssetRef<Template> original = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
  if (!original) throw std::runtime_error("Prefab is not found.: " + path);
  co_return Instantiate(original);
}

// IsActiveSelf looks at the object's own switch, so hiding a parent doesn't end the wait;
// disabling or destroying the object itself does.
Task<> CheckCreatedTemplate(TutorialStep step, Ref<UITutorial> overlay) {
  const Ref<SceneObject> instance = co_await CreateFromTemplate(step.objectName);
  overlay->SetProgressTarget(instance->Get<ITutorialProgress>());
  while (instance && instance->IsActiveSelf()) co_await NextFrame();
}

Task<> CheckCreateTemplate(TutorialStep step, Ref<UITutorial>) {
  co_await CreateFromTemplate(step.objectName);
  co_await NextFrame();
}

// The buttons that are disabled while the player is asked to press this one.
std::vector<Ref<Button>> RivalsOf(Ref<Button> button) {
  // For a target of any other name, or one without a parent, no other button is disabled.
  if (button->object->name != "Button Return" || !button->object->Parent()) return {};
  std::vector<Ref<Button>> rivals = button->object->Parent()->GetAllInChildren<Button>();
  // Buttons that are unusable already are left out, or the restore would switch them on.
  std::erase_if(rivals, [&](const Ref<Button>& each) { return each == button || !each->IsInteractable(); });
  return rivals;
}

Task<> CheckTargetClick(TutorialStep, Ref<UITutorial> overlay) {
  if (!overlay->TargetRect()) throw Cancelled();  // its screen has gone
  const Ref<Button> button = overlay->TargetRect()->object->Get<Button>();
  if (!button) co_return;
  // A press would only close the menu that the lesson wants open.
  const Ref<ButtonToggle> toggle = button->object->Get<ButtonToggle>();
  if (toggle && toggle->IsOn()) co_return;
  // A list must not scroll the button out of the overlay's hole.
  const Ref<Scroller> list = button->object->GetInParents<Scroller>();
  // Remembered so that a list that was disabled before the step stays so after it.
  const bool listWasEnabled = list && list->IsEnabled();
  const std::vector<Ref<Button>> rivals = RivalsOf(button);
  const auto setOthersUsable = [&](bool usable) {
    if (list) list->SetEnabled(usable && listWasEnabled);
    for (const Ref<Button>& rival : rivals) {
      if (rival) rival->SetInteractable(usable);
    }
  };
  setOthersUsable(false);
  bool isClicked = false;
  const UITutorial* listener = overlay.Get();
  // The handler writes to a local of this coroutine, so it must be removed before the coroutine
  // ends, be it by a click or an exception. `restore` does that, and is declared after `isClicked`
  // so that it runs while that still exists.
  button->onClick.Add(listener, [&isClicked] { isClicked = true; });
  const Finally restore([&] {
    setOthersUsable(true);
    if (button) button->onClick.Remove(listener);
  });
  while (button && !isClicked) co_await NextFrame();
  // The loop has ended without a click, so the button is gone and the lesson can't go on.
  if (!isClicked) throw Cancelled();
}

}  // namespace

// Both click conditions share one function. A condition without a row here, such as
// ScrollToBullet, can be used only after its row has been added to the returned table.
std::vector<CheckMethodInfo>& CheckMethodList() {
  using enum StepCondition;
  static std::vector<CheckMethodInfo> table{
      {None, "None", &NoCheck},
      {ExistObject, "Object Exists", &CheckExistObject},
      {DisableObject, "Object Disabled", &CheckDisableObject},
      {OpenedUI, "UI Open", &CheckOpenedUI},
      {ClosedUI, "UI Close", &CheckClosedUI},
      {TapScreen, "Tap Screen", &WaitForTapScreen},
      {VideoEnd, "Video End", &WaitForVideoEnd},
      {CreatedTemplate, "Prefab CreateAndDisable", &CheckCreatedTemplate},
      {Fading, "Wait Fade", &WaitForFading},
      {TargetClick, "Target Button Click", &CheckTargetClick},
      {TargetBulletIconClick, "Target BulletIcon Click", &CheckTargetClick},
      {CreateTemplate, "Prefab Create", &CheckCreateTemplate},
  };
  return table;
}

std::vector<TargetMethodInfo>& TargetMethodList() {
  static std::vector<TargetMethodInfo> table;
  return table;
}

Task<> WaitForClearStep(TutorialStep step, Ref<UITutorial> overlay) {
  // Looked up outside the try, so an unknown id reaches the caller instead of being logged and
  // counted as met. The row is copied, so the table may grow during the wait.
  const CheckMethodInfo method = MethodOf(CheckMethodList(), step.checkMoveToNextStepMethodId);
  try {
    co_await method.checkDelegate(std::move(step), overlay);
  } catch (const std::exception& error) {
    Log::Warning("a step of the tutorial has failed: {}", error.what());
  }
}

}  // namespace Qel
