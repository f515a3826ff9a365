#pragma once

#include "engine/scene/Component.h"
#include "engine/timeline/Timeline.h"

namespace Qel {

// Plays timelines with the director on its object, and holds their last frame. Their track "Animation Track" moves
// that object.
class PlayableDirectorHelper final : public Component {
 public:
  // Returns the length in seconds: 0 without a director or a timeline. Throws if the timeline has no such track.
  float Play(const AssetRef<Timeline>& timeline);
  Task<> PlayAsync(AssetRef<Timeline> timeline);

 private:
  void OnCreate() override;
};

}  // namespace Qel
