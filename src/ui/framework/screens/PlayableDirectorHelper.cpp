/*
 * Plays a timeline on the object's director and returns its length without waiting; PlayAsync adds
 * the wait. The timeline, its binding, wrap mode and clock are set at each call, so nothing
 * depends on how the director was configured.
 */
#include "ui/framework/screens/PlayableDirectorHelper.h"

#include "engine/scene/SceneObject.h"
#include "engine/timeline/PlayableDirector.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {

const Registered<PlayableDirectorHelper> registered;

void PlayableDirectorHelper::OnCreate() {
  if (const Ref<PlayableDirector> director = object->Get<PlayableDirector>()) director->playOnAwake = false;
}

float PlayableDirectorHelper::Play(const AssetRef<Timeline>& timeline) {
  const Ref<PlayableDirector> director = object->Get<PlayableDirector>();
  if (!director || !timeline) return 0;
  director->SetTimeline(timeline);
  // In BaseView, this exception makes an opening fail, but a closing only logs it and still ends.
  if (!director->Bind("Animation Track", object)) {
    throw std::runtime_error(timeline->Describe() + " has no \"Animation Track\"");
  }
  director->wrapMode = PlayableDirector::WrapMode::Hold;
  director->updateMode = PlayableDirector::UpdateMode::GameTime;
  director->Play();
  // Shows the first frame now rather than at the director's next update.
  director->Evaluate();
  return static_cast<float>(director->Duration());
}

Task<> PlayableDirectorHelper::PlayAsync(AssetRef<Timeline> timeline) { co_await Motions::Wait(Play(timeline)); }

}  // namespace Qel
