#include "render/effects/AnimationHelpers.h"

#include "engine/animation/Animator.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Search.h"
#include "engine/timeline/PlayableDirector.h"

namespace Qel {
namespace {

constexpr float SlowestSpeed = 1e-3f;

const Registered<PlayableDirectorSync, UpdateAnimatorOnEnable, DashDamageEffectController> registered;

}  // namespace

void PlayableDirectorSync::Fields(FieldVisitor& f) { f("key", key); }

// Not in OnEnable: the director may be enabled after this component, and would then start from its beginning.
void PlayableDirectorSync::FrameStep() {
  if (std::exchange(isSynced, true)) return;
  Ref<PlayableDirector> first;
  ForEachEnabled<PlayableDirectorSync>([&](PlayableDirectorSync& other) {
    if (!first && other.key == key) first = other.object->Get<PlayableDirector>();
  });
  const Ref<PlayableDirector> own = object->Get<PlayableDirector>();
  if (!own || !first) return;
  own->SetTime(first->GetTime());
  own->Evaluate();
}

void UpdateAnimatorOnEnable::Fields(FieldVisitor& f) { f("animator", animator); }

void UpdateAnimatorOnEnable::OnEnable() {
  if (animator) animator->Update(0);
}

void DashDamageEffectController::Fields(FieldVisitor& f) {
  f("animEffect", animEffect);
  f("curveDamageRateToAnimSpeed", curveDamageRateToAnimSpeed);
  f("transitionInterpolation", transitionInterpolation);
}

void DashDamageEffectController::FrameStep() {
  if (!dash) targetDamageRate = 0;
  if (dash && dash->limit > 0) targetDamageRate = Clamp01(dash->accumulated / dash->limit);
  currentDamageRate = Lerp(currentDamageRate, targetDamageRate, transitionInterpolation);
  if (!animEffect) return;

  animEffect->updateMode = PlayableDirector::UpdateMode::Manual;
  const float speed = curveDamageRateToAnimSpeed.Evaluate(currentDamageRate);
  if (std::abs(speed) >= SlowestSpeed) {
    if (!animEffect->IsPlaying()) animEffect->Play();
    animEffect->Advance(speed * Time::Delta());
  } else if (animEffect->IsPlaying()) {
    animEffect->Stop();
    animEffect->Evaluate();
  }
}

}  // namespace Qel
