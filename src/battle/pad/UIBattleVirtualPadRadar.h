#pragma once

#include <vector>

#include "core/StepOrder.h"
#include "engine/base/Curve.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class AimTarget;
class Cockpit;
class Graphic;
class PlayerShared;
class UIBattleVirtualPad;

// The arrows around the pad's ring, which point at the opponents that the camera sees or that a mark gives away. Its
// search also tells the cockpit whom to outline. It stands beside the pad.
class UIBattleVirtualPadRadar final : public UiComponent {
 public:
  static constexpr int StepOrder = StepPlace::Hud;

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

 private:
  struct Arrow {
    Ref<SceneObject> object;
    Ref<Graphic> image;
    Ref<AimTarget> target;  // kept while the arrow fades out
    float alpha = 0;
  };

  // Notes what it finds in the cockpit. Returns whether the target is on the radar.
  static bool Check(const AimTarget& target, Cockpit& cockpit);
  void Search(const UIBattleVirtualPad& pad);
  void AssignArrow(Ref<AimTarget> target);
  void UpdateView(Arrow& arrow, const Cockpit& cockpit) const;

  Ref<SceneObject> enemyRadarPrefab;  // its parent is the middle of the ring
  int enemyRadarMaxNum = 8;
  float inoutAnimationDuration = 0.2f;
  Gradient colorGradient;  // these two run over the distance divided by the search range
  Curve curveScale = Curve::Constant(1);

  std::vector<Ref<AimTarget>> targets;  // the nearest first
  std::vector<Arrow> arrows;
};

}  // namespace Qel
