#pragma once

#include <string>

#include "engine/task/Task.h"

namespace Qel {

class SceneObject;

// What all windows that open and close with a motion share.
namespace Motions {

// Shows the first pose of this state of the object's animator, and gives its length in seconds. Without an animator,
// or with an empty name, that is 0.
float PlayState(SceneObject& animated, const std::string& state);
// In game time; done at once for 0.
Task<> Wait(float seconds);

}  // namespace Motions

}  // namespace Qel
