#pragma once

#include "engine/base/Curve.h"
#include "engine/scene/Template.h"
#include "ui/framework/manager/UI.h"

namespace Qel {

class CanvasGroup;
class PlayerShared;
class Volume;

// Shows the viewed player's condition at the screen's edges: damage as their life drops, death, and repair while they
// heal. It sits below the main camera.
class PlayerConditionCameraEffectController final : public Component {
 public:
  // Eases towards `to`, and reaches it exactly from within `snapDistance`.
  static float Lerp(float from, float to, float share, float snapDistance);

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // It shows while no reason is left.
  void SetEnable(bool enable, UI::DisableFlag reason) { UI::Set(disableFlag, reason, !enable); }

  Ref<PlayerShared> player;

 private:
  // A template with a CanvasGroup, which is put on the battle's canvas when it is first seen.
  struct Overlay {
    void Show(float alpha);

    AssetRef<Template> prefab;
    Ref<CanvasGroup> instance;
  };

  Overlay objectFx;
  Overlay objectDeathFx;
  Overlay objectRepairFx;
  Ref<Volume> postProcessVolume;
  Curve curveDamageRateToWeight;
  Curve curveDamageRateToDeathWeight;
  float transitionInterpolation = 0.1f;

  UI::DisableFlag disableFlag = UI::DisableFlag::None;
  float targetDamageRate = 0;
  float currentDamageRate = 0;
  float targetRepairRate = 0;
  float currentRepairRate = 0;
};

}  // namespace Qel
