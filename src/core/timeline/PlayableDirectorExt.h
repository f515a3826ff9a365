#pragma once

#include "engine/timeline/PlayableDirector.h"

// Short cuts for directors. To bind one track by its name, call PlayableDirector::Bind.
namespace Qel::PlayableDirectorExt {

// Binds every track of this name to `target`, and all other tracks to nothing.
void BindAndClear(PlayableDirector& director, std::string_view streamName, Ref<SceneObject> target);
// Stops, and plays from this time.
void Restart(PlayableDirector& director, double startTime = 0);
// Stops, and shows the frame at this time.
void Reset(PlayableDirector& director, double startTime = 0);

// The first clip of such a track that the director's time lies strictly within; null if there is none.
template <class Track, class Clip = TimelineClip>
const Clip* CurrentClipFirstOrNull(const PlayableDirector& director) {
  if (!director.GetTimeline()) return nullptr;
  for (const auto& track : director.GetTimeline()->tracks) {
    if (!dynamic_cast<const Track*>(track.get())) continue;
    for (const auto& each : track->clips) {
      const auto* clip = dynamic_cast<const Clip*>(each.get());
      if (clip && clip->start < director.GetTime() && director.GetTime() < clip->End()) return clip;
    }
  }
  return nullptr;
}

}  // namespace Qel::PlayableDirectorExt
