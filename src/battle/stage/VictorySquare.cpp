/*
 * Shows or hides marked stage objects as the battle moves from the match to the victory cutscene.
 * Objects list themselves with the manager when created and leave it when destroyed, and the
 * manager passes each change of phase on to them through Tell. The two phases set opposite states
 * from the same flag.
 */
#include "battle/stage/VictorySquare.h"

#include "core/helpers/Collections.h"
#include "engine/fields/Fields.h"
#include "engine/scene/SceneObject.h"

namespace Qel {
namespace {

const Registered<VictorySquareObject, VictorySquare> registered;

}  // namespace

void VictorySquareObject::Fields(FieldVisitor& f) { f("isUseInVictoryCutscene", isUseInVictoryCutscene); }

void VictorySquareObject::OnCreate() { VictorySquareManager::I()->AddObject(this); }

void VictorySquareObject::OnDestroy() {
  if (const auto manager = VictorySquareManager::IfCreated()) manager->RemoveObject(this);
}

void VictorySquareObject::OnSetupBeforeGreetingPhase() { object->SetActive(!isUseInVictoryCutscene); }

void VictorySquareObject::OnVictorySquareLoaded() { object->SetActive(isUseInVictoryCutscene); }

bool VictorySquareManager::AddObject(Ref<VictorySquareObject> object) {
  return AddIfNotContains(victorySquareObjects, object);
}

bool VictorySquareManager::RemoveObject(Ref<VictorySquareObject> object) {
  return std::erase(victorySquareObjects, object) > 0;
}

// Takes the step as a member pointer, so both phases share one loop. The size is read again on
// each pass, so objects added meanwhile are told too.
void VictorySquareManager::Tell(void (VictorySquareObject::*step)()) {
  // By index, because activating an object may create more of them.
  for (size_t i = 0; i < victorySquareObjects.size(); ++i) {
    // Holds a copy, because a reference into the list could dangle when the list grows.
    if (const Ref<VictorySquareObject> each = victorySquareObjects[i]) (*each.*step)();
  }
}

void VictorySquare::Fields(FieldVisitor& f) {
  f("sceneCamera", sceneCamera);
  // Exposed by name, so that a timeline can call it.
  f.Function("DisableCamera", &VictorySquare::DisableCamera);
}

void VictorySquare::DisableCamera() {
  if (sceneCamera) sceneCamera->SetActive(false);
}

}  // namespace Qel
