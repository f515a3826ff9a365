#pragma once

#include "core/game/Character.h"
#include "engine/object/Ref.h"
#include "engine/task/Task.h"

namespace Qel {

class ActorPlayer;
class SceneObject;

// Builds the gang's model of the lobby and the menus below `parent`. It is complete, and looks friendly, when the task
// ends. Null if the template or a part of the body can't be read, or if `parent` is destroyed meanwhile.
Task<Ref<ActorPlayer>> AssembleHomeActor(Game::Character character, Ref<SceneObject> parent);

}  // namespace Qel
