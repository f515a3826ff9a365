#include "render/effects/AnimationHelpers.h"

#include "engine/animation/Animator.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Search.h"
#include "engine/timeline/PlayableDirector.h"

namespace Qel {
namespace {

const Registered<PlayableDirectorSync, UpdateAnimatorOnEnable> registered;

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

}  // namespace Qel
