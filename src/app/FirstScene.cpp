/*
 * Takes the first scene's template from the built-in assets and hands it to the scene manager.
 */
#include "app/FirstScene.h"

#include "engine/assets/BuiltinAssets.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Template.h"

namespace Qel {

void LoadFirstScene() { Scenes::I()->Load(*BuiltinAssets::I()->LoadNow<Template>("Scenes/First.scene")); }

}  // namespace Qel
