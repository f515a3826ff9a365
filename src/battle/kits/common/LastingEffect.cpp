/*
 * Owns one effect at a time together with its looping sound, which sits on the effect's own
 * object, so Play starts by stopping whatever came before.
 */
#include "battle/kits/common/LastingEffect.h"

#include "audio/SeEmitter.h"
#include "render/effects/EffectManager.h"
#include "render/fx/Fx.h"

namespace Qel {

void LastingEffect::Play(std::string_view path, SceneObject& parent, std::string_view loopSound) {
  Stop();
  effect = EffectManager::I()->CreateEffect(path, &parent);
  if (!effect || loopSound.empty()) return;
  SeEmitter& emitter = *effect->GetOrAdd<SeEmitter>();
  emitter.option.enableWorldPosition = true;
  emitter.Reserve(loopSound, /*isLoop=*/true);
}

void LastingEffect::Stop() {
  if (!effect) return;
  if (const Ref<SeEmitter> emitter = effect->Get<SeEmitter>()) emitter->Cancel();
  Game::Fx::Stop(effect, /*moveSceneRoot=*/false);
}

void LastingEffect::Stretch(const Vec3& from, const Vec3& to) const {
  if (!effect) return;
  effect->SetPose(from, LookRotation(to - from));
  // Only z is scaled, so a beam between points 7 m apart becomes 7 m long and keeps its thickness.
  effect->SetLocalScale({1, 1, glm::distance(from, to)});
}

}  // namespace Qel
