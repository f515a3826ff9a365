/*
 * Starts a motion on an object and returns its length, which the caller then passes to Wait.
 * Playing never waits itself, so sounds and blur can start along with the motion.
 */
#include "ui/framework/screens/Motions.h"

#include "core/timeline/PlayableDirectorController.h"
#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/task/Awaiters.h"

namespace Qel {

float Motions::PlayState(SceneObject& animated, const std::string& state) {
  const Ref<Animator> animator = animated.Get<Animator>();
  if (!animator || state.empty()) return 0;
  animator->Play(state);
  // Play only takes effect at the next update. Updating by 0 seconds applies it now, so
  // CurrentState below is the new state and not the one before.
  animator->Update(0);
  return animator->HasState(state) ? animator->CurrentState().length : 0;
}

std::optional<float> Motions::PlayTimeline(SceneObject& animated, const AssetRef<Timeline>& timeline, bool inverse) {
  const Ref<PlayableDirectorController> controller = animated.Get<PlayableDirectorController>();
  // Nothing is not the same as 0: it lets BaseView::Play fall back to the animator, while 0 would
  // mean a motion that is already over.
  if (!controller || !controller->playableDirector || !timeline) return std::nullopt;
  PlayableDirector& director = *controller->playableDirector;
  director.playOnAwake = false;
  director.SetTimeline(timeline);
  director.Bind("Animation Track", &animated);
  controller->inverse = inverse;
  controller->PlayInit();
  director.Evaluate();
  return controller->Duration();
}

Task<> Motions::Wait(float seconds) {
  if (seconds > 0) co_await NextTime(seconds);
}

}  // namespace Qel
