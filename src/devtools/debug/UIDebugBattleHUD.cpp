/*
 * Draws the auto-aim's radii and its aim point over the battle, from the values in use at that
 * moment. LateStep goes from the running battle to its HUD and the HUD's view, hides the whole
 * root if there is none, and otherwise sizes the circles from the reticle settings and places the
 * point by the current target. It keeps no state of its own between frames.
 */
#include "devtools/debug/UIDebugBattleHUD.h"

#include "battle/attack/AimTarget.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/UIBattleHUD.h"
#include "battle/session/StateBattle.h"
#include "engine/fields/Fields.h"
#include "engine/render/Camera.h"

namespace Qel {
namespace {

const Registered<UIDebugBattleHUD> registered;

}  // namespace

void UIDebugBattleHUD::Fields(FieldVisitor& f) {
  f("root", root);
  f("imageFirstAutoAimEnter", imageFirstAutoAimEnter);
  f("imageFirstAutoAimExit", imageFirstAutoAimExit);
  f("imagePrimaryAutoAimExit", imagePrimaryAutoAimExit);
  f("imageAutoAimEnter", imageAutoAimEnter);
  f("imageAutoAimExit", imageAutoAimExit);
  f("imageAutoAimLooseness", imageAutoAimLooseness);
  f("imageAutoAimPoint", imageAutoAimPoint);
}

void UIDebugBattleHUD::LateStep() {
  const Ref<StateBattle> battle = StateBattle::Running();
  const Ref<UIBattleHUD> hud = Reach(battle, &StateBattle::cockpit, &Cockpit::uiBattleHud);
  const std::optional<AimView> view = hud ? hud->View() : std::nullopt;
  // This stands before the early return, so that the circles disappear when the battle or its view
  // does.
  root->SetActive(view.has_value());
  if (!view) return;

  const InputSettings::Reticle& tuning = InputSettings::Current().reticle;
  const Ref<AimTarget> target = hud->GetAutoAim().Current();
  const std::optional<Vec3> point = target ? std::optional(target->GetShownAimTargetPosition()) : std::nullopt;
  // With a target, the exit radius depends on the distance from the camera to the aim point.
  // Without one, the plain setting is drawn.
  const float exitRadius = point ? tuning.GetAutoAimExitRadius(glm::distance(view->camera.object->Position(), *point))
                                 : tuning.autoAimExitRadius;
  // A size is a full width and height, hence the doubling: a radius of 40 makes a square of 80 by
  // 80.
  const auto draw = [](RectTransform& circle, float radius) { circle.SetSize(Vec2(radius * 2)); };
  draw(*imageFirstAutoAimEnter, tuning.firstAutoAimEnterRadius);
  // The first target has two exit radii: this circle shows the outside one, and the next the
  // inside one.
  draw(*imageFirstAutoAimExit, tuning.firstAutoAimOutsideExitRadius);
  draw(*imagePrimaryAutoAimExit, tuning.firstAutoAimInsideExitRadius);
  draw(*imageAutoAimEnter, tuning.autoAimEnterRadius);
  draw(*imageAutoAimExit, exitRadius);
  draw(*imageAutoAimLooseness, tuning.autoAimLoosenessRadius);
  imageAutoAimPoint->object->SetActive(point.has_value());
  if (point) imageAutoAimPoint->SetAnchoredPosition(view->OffsetOf(*point));
}

}  // namespace Qel
