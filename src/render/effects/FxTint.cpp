/*
 * Spreads one colour over an object tree when the component is created. On each object only the
 * first match is tinted, in the order particle system, ribbon, other renderer.
 */
#include "render/effects/FxTint.h"

#include "engine/effects/ParticleRenderer.h"
#include "engine/effects/RibbonRenderer.h"

namespace Qel {
namespace {

const Registered<FxTint> registered;

void TintWhiteStops(Gradient& gradient, const Color& color) {
  if (gradient.stops.empty()) gradient.stops.emplace_back();
  for (Gradient::Stop& stop : gradient.stops) {
    // Only red, green and blue are compared, so a white stop with alpha 0.3 is tinted too.
    if (stop.color.WithAlpha(1) == Color()) stop.color = stop.color * color;
  }
}

// A part with a tint of its own keeps that one.
void Tint(const SceneObject& part, const Color& color) {
  if (const Ref<ParticleSystem> system = part.Get<ParticleSystem>()) {
    if (system->colors.empty()) system->colors = {color};
  } else if (const Ref<RibbonRenderer> ribbon = part.Get<RibbonRenderer>()) {
    TintWhiteStops(ribbon->color, color);
  } else if (const Ref<Renderer> renderer = part.Get<Renderer>()) {
    const Material* material = renderer->MaterialAt(0);
    // Set on this renderer alone; the material, which others may share, stays unchanged.
    if (material && material->HasProperty("_TintColor")) renderer->properties.Set("_TintColor", color);
  }
  for (const SceneObject& child : part.Children()) {
    // A child with its own FxTint is left out with its whole subtree, which that component colours
    // itself.
    if (!child.Get<FxTint>()) Tint(child, color);
  }
}

}  // namespace

void FxTint::Fields(FieldVisitor& f) { f("color", color); }

void FxTint::OnCreate() { Tint(*object, color); }

}  // namespace Qel
