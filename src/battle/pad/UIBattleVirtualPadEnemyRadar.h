#pragma once

#include <optional>

#include "engine/base/Curve.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class AimTarget;
class Cockpit;
class FillableGraphic;
class Graphic;

// One arrow of the pad's radar. It points to its target's place on the screen as the player sees it, and glows more as
// the target comes nearer. UIBattleVirtualPadRadar makes it and steps it.
class UIBattleVirtualPadEnemyRadar final : public UiComponent {
 public:
  // Whether the target lies within the viewed player's search range, and above `root` on the screen.
  static bool CanShow(const AimTarget& target, SceneObject& root, const Cockpit& cockpit);

  void Fields(FieldVisitor& f) override;
  // It fades in while it can show its target, and otherwise out. When it has faded out, it lets the target go.
  void UpdateView(const Cockpit& cockpit);
  bool IsInactive() const { return inoutAlphaRate <= 0; }

  Ref<AimTarget> aimTarget;

 private:
  Ref<Graphic> imageArrow;
  Ref<FillableGraphic> imageLine;
  Ref<Graphic> imageGlow;
  Ref<Graphic> imageCore;
  // These four run over the distance divided by the search range.
  Curve curveLineFillAmount = Curve::Constant(1);
  Curve curveWidthRateGlow = Curve::Constant(1);
  Gradient colorGradientGlow;
  Gradient colorGradientCore;
  float inoutAnimationDuration = 0.2f;

  std::optional<float> glowWidthOrg;
  float inoutAlphaRate = 0;
  float distanceRate = 1;
};

}  // namespace Qel
