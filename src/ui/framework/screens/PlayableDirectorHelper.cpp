#include "ui/framework/screens/PlayableDirectorHelper.h"

#include "engine/frame/Time.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/PlayableDirector.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {

const Registered<PlayableDirectorHelper> registered;

void PlayableDirectorHelper::OnCreate() {
  if (const Ref<PlayableDirector> director = object->Get<PlayableDirector>()) director->playOnAwake = false;
}

float PlayableDirectorHelper::Play(const AssetRef<Timeline>& timeline, Direction way) {
  const Ref<PlayableDirector> director = object->Get<PlayableDirector>();
  if (!director || !timeline) return 0;
  director->SetTimeline(timeline);
  if (!director->Bind("Animation Track", object)) {
    throw std::runtime_error(timeline->Describe() + " has no \"Animation Track\"");
  }
  direction = way;
  const bool backwards = way == Direction::Backwards;
  director->wrapMode = PlayableDirector::WrapMode::Hold;
  director->updateMode = backwards ? PlayableDirector::UpdateMode::Manual : PlayableDirector::UpdateMode::GameTime;
  director->SetTime(backwards ? director->Duration() : 0);
  director->Play();
  director->Evaluate();
  return static_cast<float>(director->Duration());
}

Task<> PlayableDirectorHelper::PlayAsync(AssetRef<Timeline> timeline) { co_await Motions::Wait(Play(timeline)); }

void PlayableDirectorHelper::FrameStep() {
  if (direction == Direction::Backwards) object->Get<PlayableDirector>()->Advance(-Time::Delta());
}

}  // namespace Qel
