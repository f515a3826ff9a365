#include "render/effects/HeldEffect.h"

#include "engine/scene/SceneObject.h"

namespace Qel {
namespace {

// Counts the reuses of an effect, from the first time that somebody holds it.
struct EffectReuses final : Component {
  int count = 0;
};

}  // namespace

void HeldEffect::OnReused(SceneObject& effect) {
  if (const Ref<EffectReuses> reuses = effect.Get<EffectReuses>()) ++reuses->count;
}

HeldEffect::HeldEffect(SceneObject& effect) : effect(&effect), reuseCount(effect.GetOrAdd<EffectReuses>()->count) {}

Ref<SceneObject> HeldEffect::Get() const {
  const Ref<EffectReuses> reuses = effect ? effect->Get<EffectReuses>() : nullptr;
  return reuses && reuses->count == reuseCount ? effect : nullptr;
}

}  // namespace Qel
