#pragma once

#include <string>

#include "battle/hud/HudParts.h"
#include "engine/task/Task.h"

namespace Qel {

class CanvasGroup;
class FillableGraphic;

// Covers the screen and counts down the seconds until a spectator's view begins. After a knock-out it also tells the
// cause, and hides the change of the cockpit: both cockpits share this one view.
class UIBattleViewModeCount final : public Component {
 public:
  enum class InitialState {
    Fade,      // it fades in and stays
    Countdown  // it is there at once, counts down and fades out
  };
  static constexpr float FadeInEndTime = 0.25f;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  bool IsShowing() const { return root->IsActiveSelf(); }
  void ReadyToPlay(const std::string& causeOfDeath) const;
  void Play(int32_t startValue, InitialState state);
  // Until it has faded in, or has counted down. It also ends if the view is destroyed.
  Task<> WaitForCountdown();

 private:
  void ShowTime();

  Ref<SceneObject> root;
  Ref<CanvasGroup> canvasGroup;
  Ref<SceneObject> safeArea;  // the clock
  Ref<FillableGraphic> imageCircleLine;
  NumberText textCount;
  Ref<SceneObject> rootCauseOfDeath;
  Ref<SceneObject> rootSpectator;  // shown when there is no cause of death
  Ref<Text> textCauseOfDeath;

  InitialState initialState = InitialState::Fade;
  float duration = 0;
  float time = 0;
};

}  // namespace Qel
