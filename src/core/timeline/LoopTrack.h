#pragma once

#include "engine/timeline/PlayableDirector.h"

namespace Qel {

// At the end of each of its clips the timeline jumps back to the clip's start, until the WaitTimeline on the director's
// object is triggered. Without a WaitTimeline it never loops.
class LoopTrack : public TimelineTrack {
 public:
  Own<TrackPlayer> NewPlayer(PlayableDirector& director, SceneObject& bound) const override;
};

// Controls a LoopTrack. Put it on the same object as the director.
class WaitTimeline : public Component {
 public:
  bool trigger = false;  // lets the timeline past the next end of a loop, which clears it
};

// Ends a director's loop when the button on the same object is clicked.
class LoopExit : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void OnClicked();

  Ref<PlayableDirector> playableDirector;
  bool skip = false;  // also jumps to the loop's end at once

 private:
  void OnStart() override;
};

}  // namespace Qel
