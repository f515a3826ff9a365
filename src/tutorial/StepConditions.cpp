#include "tutorial/StepConditions.h"

#include "assets/ResourceManager.h"
#include "engine/base/Log.h"
#include "engine/scene/NameSearch.h"
#include "engine/scene/Template.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/scroll/ScrollView.h"
#include "tutorial/ui/UITutorial.h"
#include "tutorial/ui/UITutorialWindow.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {
namespace {

Task<> WaitUntilInactive(Ref<SceneObject> object) {
  while (object && object->IsActive()) co_await NextFrame();
}

// Whether the screen of that template is all there.
bool IsScreenOpened(const std::string& path) {
  const Ref<SceneObject> screen = UIManager::I()->Find(path, nullptr);
  if (!screen || !screen->IsActive()) return false;
  const Ref<BaseView> view = screen->Get<BaseView>();
  return !view || view->State() == BaseView::ViewState::OPENED;
}

bool IsScreenClosed(const std::string& path) {
  const Ref<SceneObject> screen = UIManager::I()->Find(path, nullptr);
  if (!screen || !screen->IsActive()) return true;
  const Ref<BaseView> view = screen->Get<BaseView>();
  return view && view->State() == BaseView::ViewState::CLOSED;
}

Task<Ref<SceneObject>> CreateFromTemplate(std::string path) {
  const AssetRef<Template> original = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
  if (!original) throw std::runtime_error("Prefab is not found.: " + path);
  co_return Instantiate(original);
}

Task<> WaitForCreatedTemplate(std::string path, Ref<UITutorial> overlay) {
  const Ref<SceneObject> instance = co_await CreateFromTemplate(std::move(path));
  overlay->window->SetProgressTarget(instance->Get<ITutorialProgress>());
  co_await WaitUntilInactive(instance);
}

Task<> WaitForTargetClick(Ref<UITutorial> overlay) {
  const Ref<Button> button = overlay->Target() ? overlay->Target()->Get<Button>() : nullptr;
  if (!button) co_return;
  // A list must not scroll the button out of the overlay's hole.
  const Ref<ScrollView> list = button->object->GetInParents<ScrollView>();
  if (list) list->SetEnabled(false);
  bool isClicked = false;
  const UITutorial* listener = overlay.Get();
  button->onClick.Add(listener, [&isClicked] { isClicked = true; });
  const Finally restore([&] {
    if (list) list->SetEnabled(true);
    if (button) button->onClick.Remove(listener);
  });
  while (button && !isClicked) co_await NextFrame();
}

Task<> WaitForCondition(TutorialStep step, Ref<UITutorial> overlay) {
  switch (step.condition) {
    case StepCondition::None:
    case StepCondition::Fading:  // the lecture has waited for it
      break;
    case StepCondition::ExistObject:
      while (!FindObjectNamed(step.objectName)) co_await NextFrame();
      break;
    case StepCondition::DisableObject: co_await WaitUntilInactive(FindObjectNamed(step.objectName)); break;
    case StepCondition::OpenedUI:
      while (!IsScreenOpened(step.objectName)) co_await NextFrame();
      break;
    case StepCondition::ClosedUI:
      while (!IsScreenClosed(step.objectName)) co_await NextFrame();
      break;
    case StepCondition::TapScreen: co_await overlay->WaitForTapScreen(); break;
    case StepCondition::VideoEnd: co_await NextFrame(); break;
    case StepCondition::CreatedTemplate: co_await WaitForCreatedTemplate(step.objectName, overlay); break;
    case StepCondition::CreateTemplate:
      co_await CreateFromTemplate(step.objectName);
      co_await NextFrame();
      break;
    case StepCondition::TargetClick: co_await WaitForTargetClick(overlay); break;
  }
}

}  // namespace

Task<> WaitForClearStep(TutorialStep step, Ref<UITutorial> overlay) {
  try {
    co_await WaitForCondition(std::move(step), overlay);
  } catch (const std::exception& error) {
    Log::Warning("a step of the tutorial has failed: {}", error.what());
  }
}

}  // namespace Qel
