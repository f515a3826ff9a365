/*
 * Combines basic director calls into binding by track name, restarting, and showing a single
 * frame.
 */
#include "core/timeline/PlayableDirectorExt.h"

namespace Qel {

void PlayableDirectorExt::BindAndClear(PlayableDirector& director, std::string_view streamName,
                                       Ref<SceneObject> target) {
  if (!director.GetTimeline()) return;
  // Goes through all tracks, so a name that matches none clears every binding.
  for (const auto& track : director.GetTimeline()->tracks)
    director.Bind(*track, track->name == streamName ? target : nullptr);
}

void PlayableDirectorExt::Restart(PlayableDirector& director, double startTime) {
  director.Stop();
  director.SetTime(startTime);
  director.Play();
}

void PlayableDirectorExt::Reset(PlayableDirector& director, double startTime) {
  director.Stop();
  director.SetTime(startTime);
  // Evaluates once in place of playing, so the frame shows while the director stays stopped.
  director.Evaluate();
}

}  // namespace Qel
