#pragma once

#include <optional>
#include <string>

#include "engine/object/Asset.h"
#include "engine/task/Task.h"

namespace Qel {

class SceneObject;
class Timeline;

// What all windows that open and close with a motion share.
namespace Motions {

// Shows the first pose of this state of the object's animator, and returns its length in seconds. Without an animator,
// or with an empty name, that is 0.
float PlayState(SceneObject& animated, const std::string& state);
// Plays a timeline with the object's PlayableDirectorController, shows its first frame, and returns its length in
// seconds. Its track "Animation Track" moves the object. Without a controller or a timeline it returns nothing.
std::optional<float> PlayTimeline(SceneObject& animated, const AssetRef<Timeline>& timeline, bool inverse = false);
// In game time; done at once for 0.
Task<> Wait(float seconds);

}  // namespace Motions

}  // namespace Qel
