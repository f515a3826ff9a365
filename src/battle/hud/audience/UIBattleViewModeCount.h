#pragma once

#include <string>

#include "battle/hud/HudParts.h"

namespace Qel {

class CanvasGroup;
class FillableGraphic;

// Covers the screen while a knocked-out player becomes a spectator, whose world runs some seconds late. It tells what
// has knocked them out, and counts those seconds down.
class UIBattleViewModeCount final : public Component {
 public:
  static constexpr float FadeSeconds = 0.25f;

  void Fields(FieldVisitor& f) override;

  Task<> FadeIn(std::string causeOfDeath, int32_t seconds);
  // The circle turns once for each second. Then the view fades out.
  Task<> CountDown(int32_t seconds);

 private:
  Task<> FadeTo(float alpha);

  Ref<CanvasGroup> canvasGroup;
  Ref<FillableGraphic> imageCircleLine;
  NumberText textCount;
  Ref<Text> textCauseOfDeath;
};

}  // namespace Qel
