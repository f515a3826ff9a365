// Actor: its part in the battle's outlines. The player decides who is outlined; this remembers what is shown.

#include "actor/Actor.h"
#include "actor/IActorOwner.h"
#include "render/outline/OutlineController.h"

namespace Qel {

// Null without a player, a controller or a renderer. The call to Renderers() also fills the cache,
// which is why the methods below may use the renderers member directly once they have a
// controller.
OutlineController* Actor::Outliner() {
  OutlineController* controller = player ? player->ActorOutlineController() : nullptr;
  return controller && !Renderers().empty() ? controller : nullptr;
}

void Actor::InitOutline() {
  if (!player) return;
  // Clears the visible flag first, since EnableOutline refuses while it is set.
  DisableOutline();
  const ActorOutline outline = player->InitialOutline();
  if (outline.kind == ActorOutline::Kind::Excluded) ExcludeOutline();
  if (outline.kind == ActorOutline::Kind::Friend)
    EnableOutline(outline.friendColor, outline.friendScale, /*isBlink=*/false);
}

// For renderers that have changed or come back. The steps before pass isUpdateImmediately as
// false, and the single update at the end covers them all.
void Actor::RenewOutline() {
  ForceDisableOutline();
  InitOutline();
  if (OutlineController* controller = Outliner()) controller->UpdateRenderers();
}

bool Actor::EnableOutline(const Color& color, float scaleRate, bool isBlink) {
  OutlineController* controller = Outliner();
  // The order of the tests matters: without a controller the flag stays as it was. If an outline
  // is already shown, its colour isn't changed; UpdateOutline does that.
  if (!controller || std::exchange(isVisibleOutline, true)) return false;
  return controller->AddRenderers(renderers, color, scaleRate, isBlink, /*isUpdateImmediately=*/false);
}

bool Actor::EnableOutline(bool isInWeaponRange, const Color& color, float scaleRate, const Color& blendColor,
                          float blendScale) {
  // Called again with the same range state, it does nothing and returns false. When the target
  // enters or leaves weapon range, the shown outline gets the new colours.
  if (!Outliner() || (isVisibleOutline && isOutlineInWeaponRange == isInWeaponRange)) return false;
  isVisibleOutline = true;
  isOutlineInWeaponRange = isInWeaponRange;
  return UpdateOutline(color, scaleRate, blendColor, blendScale);
}

bool Actor::UpdateOutline(const Color& color, float scaleRate, const Color& blendColor, float blendScale) {
  OutlineController* controller = Outliner();
  return controller &&
         controller->AddRenderers(renderers, color, scaleRate, blendColor, blendScale, /*isUpdateImmediately=*/false);
}

bool Actor::DisableOutline() {
  OutlineController* controller = Outliner();
  return controller && std::exchange(isVisibleOutline, false) &&
         controller->RemoveRenderers(renderers, /*isUpdateImmediately=*/false);
}

void Actor::ForceDisableOutline() {
  // DisableOutline removes renderers only if the flag is set. Setting it first makes the removal
  // happen even if no outline was noted, and the flag ends up false.
  if (Outliner()) isVisibleOutline = true;
  DisableOutline();
}

bool Actor::ExcludeOutline() {
  OutlineController* controller = Outliner();
  // Leaves isVisibleOutline alone, because an excluded actor has no outline of its own.
  return controller && controller->AddExcluders(renderers, /*isUpdateImmediately=*/false);
}

bool Actor::SetOutlineBlink(bool isBlink, bool isUpdateImmediately) {
  OutlineController* controller = Outliner();
  return controller && controller->SetRenderersBlink(renderers, isBlink, isUpdateImmediately);
}

bool Actor::SetOutlineBlink(bool isBlink, const Color& blinkColor, bool isUpdateImmediately) {
  OutlineController* controller = Outliner();
  return controller && controller->SetRenderersBlink(renderers, isBlink, blinkColor, isUpdateImmediately);
}

}  // namespace Qel
