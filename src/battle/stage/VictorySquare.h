#pragma once

#include <vector>

#include "engine/object/Service.h"
#include "engine/scene/Component.h"

namespace Qel {

// Marks a stage object that is there either only during the match or only during the victory cutscene.
class VictorySquareObject : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  void OnSetupBeforeGreetingPhase();
  void OnVictorySquareLoaded();

  bool isUseInVictoryCutscene = false;

 protected:
  void OnCreate() override;
  void OnDestroy() override;
};

// Switches the stage between the match and the victory cutscene. Objects stay listed while they are inactive.
class VictorySquareManager : public Service<VictorySquareManager> {
 public:
  // These two tell whether the list has changed.
  bool AddObject(Ref<VictorySquareObject> object);
  bool RemoveObject(Ref<VictorySquareObject> object);
  void ClearObjects() { victorySquareObjects = std::vector<Ref<VictorySquareObject>>(); }

  void OnSetupBeforeGreetingPhase() { Tell(&VictorySquareObject::OnSetupBeforeGreetingPhase); }
  void OnVictorySquareLoaded() { Tell(&VictorySquareObject::OnVictorySquareLoaded); }

 private:
  void Tell(void (VictorySquareObject::*step)());

  std::vector<Ref<VictorySquareObject>> victorySquareObjects;
};

// The place of the victory cutscene. A timeline may switch its own camera off.
class VictorySquare : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  void DisableCamera();

  Ref<SceneObject> sceneCamera;
};

}  // namespace Qel
