// The components that show and sound the state of a ButtonToggle. Only templates name them.

#include "engine/base/Curve.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/scene/Template.h"
#include "engine/ui/graphics/Text.h"
#include "engine/ui/layout/LayoutElement.h"
#include "ui/framework/widgets/ButtonToggle.h"
#include "ui/framework/widgets/InterfaceSound.h"

namespace Qel {

// A marker that slides to the tab which the player has switched on. It is a copy of the first tab's anchor.
class ButtonToggleAnchor final : public Component {
 public:
  enum class AnchorAnimationType { EaseOutBack = 0, AnimationCurve = 100 };

  void Fields(FieldVisitor& f) override {
    f("animationDuration", animationDuration);
    f("anchorContainer", anchorContainer);
    f("buttonToggles", buttonToggles);
    f("animationType", animationType);
    f("animationCurve", animationCurve);
  }

  void FrameStep() override {
    if (!goal) return;
    elapsed = std::min(elapsed + Time::Delta(), animationDuration);
    const float t = animationDuration > 0 ? elapsed / animationDuration : 1;
    // Read in every frame, since a layout group may still move the tabs.
    const Vec3 way = anchorContainer->PointToLocal(goal->Position()) - start;
    const Vec3 position = animationType == AnchorAnimationType::EaseOutBack
                              ? start + way * EaseOutBack(t)
                              : start + Vec3(way.x * animationCurve.Evaluate(t), 0, 0);
    if (marker->LocalPosition() != position) marker->SetLocalPosition(position);
  }

  void MoveAnchor(Ref<SceneObject> target) {
    if (!marker) return;
    elapsed = 0;
    start = marker->LocalPosition();
    goal = target;
  }

 private:
  static float EaseOutBack(float t) {
    const float c = t - 1;
    return c * c * (2.70158f * c + 1.70158f) + 1;
  }

  void OnStart() override {
    for (const Ref<ButtonToggle>& toggle : buttonToggles) {
      if (!toggle || !toggle->anchor) continue;
      if (!marker) MakeMarker(*toggle->anchor);
      toggle->anchor->SetActive(false);
      toggle->OnToggleOn.Add(this, [this, toggle] { MoveAnchor(toggle->anchor); });
      if (!toggle->IsOn()) continue;
      marker->SetPosition(toggle->anchor->Position());
      MoveAnchor(toggle->anchor);
      elapsed = animationDuration;
    }
  }

  void MakeMarker(const SceneObject& anchor) {
    marker = Instantiate(anchor, anchorContainer);
    marker->GetOrAdd<LayoutElement>()->SetIgnoreLayout(true);
    marker->SetActive(true);
  }

  float animationDuration = 0.2f;
  Ref<SceneObject> anchorContainer;
  std::vector<Ref<ButtonToggle>> buttonToggles;
  AnchorAnimationType animationType = AnchorAnimationType::EaseOutBack;
  Curve animationCurve = Curve::Through({{0, 0}, {1, 1}});  // moves it sideways only

  Ref<SceneObject> marker;
  Ref<SceneObject> goal;
  Vec3 start;
  float elapsed = 0;
};

// Colours a caption by the state of the toggle on its object.
class ButtonToggleFontColor final : public Component, public ButtonToggle::IEventHandler {
 public:
  void Fields(FieldVisitor& f) override {
    f("text", text);
    f("toggleOn", toggleOn);
    f("toggleOff", toggleOff);
  }

  void OnChangeToggleState(bool isOn, bool) override {
    if (!text) text = object->GetInChildren<Text>(Inactive::Include);
    if (text) text->SetColor(isOn ? toggleOn : toggleOff);
  }

 private:
  Ref<Text> text;  // empty: the first below it
  Color toggleOn{0, 0, 0, 1};
  Color toggleOff{1, 1, 1, 1};
};

// Follows the state of the toggle on or above its object: by another sprite, or by showing only in one state.
class ButtonToggleImage final : public Component, public ButtonToggle::IEventHandler {
 public:
  enum class ToggleState { Normal, Pressed, Disabled, DisabledNormal, DisabledPressed };

  void Fields(FieldVisitor& f) override {
    f("switchActiveSelf", switchActiveSelf);
    f("condition", condition);
    f("spriteStates", spriteStates);
    f("image", image);
  }

  void OnChangeToggleState(bool isOn, bool isInteractable) override {
    using enum ToggleState;
    if (switchActiveSelf) {
      const ToggleState state = isInteractable ? (isOn ? Pressed : Normal) : (isOn ? DisabledPressed : DisabledNormal);
      return object->SetActive(condition == state || (condition == Disabled && !isInteractable));
    }
    if (!image) image = object->Get<SpriteImage>();
    if (image)
      image->SetOverrideSprite(!isInteractable ? spriteStates.disabled : isOn ? spriteStates.pressed : nullptr);
  }

 private:
  bool switchActiveSelf = false;
  ToggleState condition = ToggleState::Normal;
  Selectable::Sprites spriteStates;
  Ref<SpriteImage> image;  // empty: its own
};

// Sounds when the player switches a toggle. An empty path is silent.
class ButtonToggleSoundEffect final : public Component {
 public:
  void Fields(FieldVisitor& f) override {
    f("buttonToggle", buttonToggle);
    f("onToggleOnSoundPath", onToggleOnSoundPath);
    f("onToggleOffSoundPath", onToggleOffSoundPath);
  }

 private:
  void OnStart() override {
    if (!buttonToggle) return;
    buttonToggle->OnToggleOn.Add(this, [this] { InterfaceSound::Play(onToggleOnSoundPath); });
    buttonToggle->OnToggleOff.Add(this, [this] { InterfaceSound::Play(onToggleOffSoundPath); });
  }

  Ref<ButtonToggle> buttonToggle;
  std::string onToggleOnSoundPath;
  std::string onToggleOffSoundPath;
};

const Registered<ButtonToggleAnchor, ButtonToggleFontColor, ButtonToggleImage, ButtonToggleSoundEffect> toggleParts;

}  // namespace Qel
