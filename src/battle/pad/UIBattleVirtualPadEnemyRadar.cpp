/*
 * Places, colours and fades one radar arrow for one target. BearingOf turns the target's place on
 * the screen into an angle, which CanShow uses as a filter and UpdateView as the arrow's rotation.
 * UpdateView expects one call a frame from its owner, even while the object is inactive, because
 * that call is also what activates it again.
 */
#include "battle/pad/UIBattleVirtualPadEnemyRadar.h"

#include "battle/cockpit/Cockpit.h"
#include "battle/player/PlayerShared.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/render/Camera.h"
#include "engine/ui/graphics/FillableGraphic.h"

namespace Qel {

namespace {

const Registered<UIBattleVirtualPadEnemyRadar> enemyRadarClass;

// In degrees on the screen, clockwise from straight up. The player stands in the middle, though the ring of a sideways
// screen is on the left.
float BearingOf(const AimTarget& target, SceneObject& root, const Camera& camera) {
  const Vec3 point = camera.WorldToScreen(target.GetOwnerPosition());
  const Vec2 middle(float(camera.PixelSize().x) / 2, RectTransform::Of(root).LocalToScreen({}).y);
  const Vec2 way = Vec2(point) - middle;
  // With x before y, atan2 gives 0 for up and 90 for right. A point behind the camera is projected
  // mirrored, so it is turned by half a circle: (-100, -100) gives -135, then -315, which
  // DeltaAngle wraps to 45.
  return DeltaAngle(0, Degrees(std::atan2(way.x, way.y)) - (point.z < 0 ? 180.0f : 0.0f));
}

Color Faded(const Color& color, float alphaRate) { return color.WithAlpha(color.a * alphaRate); }

}  // namespace

void UIBattleVirtualPadEnemyRadar::Fields(FieldVisitor& f) {
  f("imageArrow", imageArrow);
  f("imageLine", imageLine);
  f("imageGlow", imageGlow);
  f("imageCore", imageCore);
  f("curveLineFillAmount", curveLineFillAmount);
  f("curveWidthRateGlow", curveWidthRateGlow);
  f("colorGradientGlow", colorGradientGlow);
  f("colorGradientCore", colorGradientCore);
  f("inoutAnimationDuration", inoutAnimationDuration);
}

bool UIBattleVirtualPadEnemyRadar::CanShow(const AimTarget& target, SceneObject& root, const Cockpit& cockpit) {
  const PlayerShared& viewer = *cockpit.targetPlayer;
  return glm::distance(viewer.HeadPosition(), target.GetAimTargetPosition()) <=
             viewer.CharacterSettings().enemySearchRange &&
         std::abs(BearingOf(target, root, *cockpit.camera)) <= 90;
}

void UIBattleVirtualPadEnemyRadar::UpdateView(const Cockpit& cockpit) {
  const bool isOpen = aimTarget && CanShow(*aimTarget, *object->Parent(), cockpit);
  // At a duration of 0.2 and frames of 0.05 seconds, a fade takes four steps. A duration of 0
  // jumps at once.
  const float step = inoutAnimationDuration > 0 ? Time::Delta() / inoutAnimationDuration : 1;
  inoutAlphaRate = MoveTowards(inoutAlphaRate, isOpen ? 1.0f : 0.0f, step);
  object->SetActive(!IsInactive());
  if (IsInactive()) {
    aimTarget = nullptr;
    return;
  }

  // Without a target, the arrow fades out at its last angle and distance.
  if (aimTarget) {
    const PlayerShared& viewer = *cockpit.targetPlayer;
    const float distanceMax = viewer.CharacterSettings().enemySearchRange;
    const float distance = glm::distance(viewer.GetOwnerPosition(), aimTarget->GetOwnerPosition());
    distanceRate = distanceMax > 0 ? distance / distanceMax : 1;
    object->SetLocalRotation(FromEuler({0, 0, -BearingOf(*aimTarget, *object->Parent(), *cockpit.camera)}));
  }
  // Taken once, before the first resize, or the curve's rate would multiply an already scaled
  // width in every frame.
  if (!glowWidthOrg) glowWidthOrg = imageGlow->Rectangle().Size().x;
  imageGlow->Rectangle().SetSize(0, *glowWidthOrg * curveWidthRateGlow.Evaluate(distanceRate));
  imageGlow->SetColor(Faded(colorGradientGlow.Evaluate(distanceRate), inoutAlphaRate));
  imageCore->SetColor(Faded(colorGradientCore.Evaluate(distanceRate), inoutAlphaRate));
  imageArrow->SetColor(Faded(colorGradientCore.Evaluate(distanceRate), inoutAlphaRate));
  imageLine->SetFillAmount(curveLineFillAmount.Evaluate(distanceRate));
  imageLine->SetAlpha(inoutAlphaRate);
}

}  // namespace Qel
