#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/game/DisableFlag.h"
#include "engine/scene/SceneObject.h"

// The small parts that the views of a battle are made of.
namespace Qel {

class Text;
class Tweener;

// Does nothing for a part that the template leaves out.
inline void Show(const Ref<SceneObject>& part, bool shown) {
  if (part) part->SetActive(shown);
}

// Plays an effect from its start. The effect is one that starts whenever its object becomes active.
inline void Restart(SceneObject& effect) {
  effect.SetActive(false);
  effect.SetActive(true);
}

// Clears or sets one reason to hide something. Returns whether no reason is left.
inline bool Allow(UI::DisableFlag& reasons, bool enable, UI::DisableFlag reason) {
  return !UI::Any(UI::Set(reasons, reason, !enable));
}

// A shown value that runs to each new target in a straight line. It jumps to its first target.
class AnimationValue {
 public:
  float Advance(float newTarget, float duration, float deltaTime);
  void Reset() { target.reset(); }
  // It will run to its next target from here.
  void StartAt(float value) {
    target = current = value;
    timer = 0;
  }

 private:
  float previous = 0;
  std::optional<float> target;
  float current = 0;
  float timer = 0;  // seconds left
};

// A text that shows a number, and is formatted only when that changes. A template names the text.
struct NumberText {
  // `pattern` is one of FormatValue, and the same at every call.
  void Set(int32_t value, std::string_view pattern = "0");

  Ref<Text> text;
  std::optional<int32_t> shown;
};

// Plays the tweens on and below its object together, from their start. It leaves out those below another TweenSet.
// What was still playing when the object was hidden is over once it shows again.
class TweenSet final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void Play();

 private:
  void OnEnable() override;

  bool playsWhenShown = true;
  std::vector<Ref<Tweener>> tweens;
};

}  // namespace Qel
