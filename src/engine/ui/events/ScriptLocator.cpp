// Lets input scripts aim at interface objects by name or caption.

#include "engine/input/InputScript.h"
#include "engine/scene/Search.h"
#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasGroup.h"
#include "engine/ui/controls/Touchable.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {
namespace {

// "Dialog/OK" is an "OK" on or anywhere below a "Dialog".
bool IsCalled(const SceneObject& object, std::string_view name) {
  const auto isNamed = [](const SceneObject& each, std::string_view wanted) {
    // "Card" also finds "Card(Clone)".
    return each.name == wanted || each.name == std::string(wanted) + "(Clone)";
  };
  const Ref<Text> text = object.Get<Text>();
  // Tries the whole name first, so a caption that contains a slash can match.
  if (isNamed(object, name) || (text && text->IsEnabled() && text->PlainText() == name)) return true;

  const size_t slash = name.find('/');
  // For "Dialog/Panel/OK" the object must match "Panel/OK" by recursion, and then it or an
  // ancestor must be named "Dialog". Captions count for the last part alone.
  if (slash == std::string_view::npos || !IsCalled(object, name.substr(slash + 1))) return false;
  for (Ref<const SceneObject> above = &object; above; above = above->Parent()) {
    if (isNamed(*above, name.substr(0, slash))) return true;
  }
  return false;
}

// Walks up to the root, as one enabled group with alpha 0 or one disabled canvas hides all below
// it.
bool IsShown(const SceneObject& object) {
  for (Ref<const SceneObject> each = &object; each; each = each->Parent()) {
    const Ref<CanvasGroup> group = each->Get<CanvasGroup>();
    const Ref<Canvas> canvas = each->Get<Canvas>();
    if ((group && group->IsEnabled() && group->Alpha() == 0) || (canvas && !canvas->IsEnabled())) return false;
  }
  return true;
}

std::optional<Vec2> Locate(std::string_view name, InputScript::Need need) {
  std::optional<Vec2> found;
  for (const Ref<RectTransform>& rectangle : FindObjectsOfType<RectTransform>()) {
    const SceneObject& object = *rectangle->object;
    if (!IsCalled(object, name) || !IsShown(object)) continue;
    const Vec2 center = rectangle->LocalToScreen(rectangle->LocalRect().Center());
    const bool isTouchable = IsTouchable(object, center);
    // A heading often has the same text as a button. Prefer the button.
    if (isTouchable && object.GetInParents<IPressHandler>()) return center;
    // Keeps the first match as a fallback while the search for a pressable one goes on. An object
    // that can't be touched counts if being shown is all the script needs.
    if (!found && (isTouchable || need == InputScript::Need::Shown)) found = center;
  }
  return found;
}

// The constant exists for its initializer, which installs Locate during static initialization.
[[maybe_unused]] const bool isSet = (InputScript::SetLocator(&Locate), true);

}  // namespace
}  // namespace Qel
