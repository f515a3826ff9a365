#pragma once

#include "engine/object/Asset.h"
#include "engine/task/Task.h"

namespace Qel {

class FieldVisitor;
class PlayerClient;
class SceneObject;
class StateBattle;
class Template;
class UIBattleResult;
struct RigidPose;
namespace Battle {
struct UserContext;
}

// A gang's timings in the result.
struct UIEventSettings : Asset {
  struct BattleResultTimes {
    void Fields(FieldVisitor& f);

    float mvpNameShowTiming = 0;  // seconds; 0 for the default
  };

  void Fields(FieldVisitor& f);

  BattleResultTimes battleResult;
};

// The best player's pose on the stage's victory square, filmed by their gang's camera. The MVP gets a new body of
// full quality, since the one from the fight may be knocked out, covered in effects, or never loaded. All that it makes
// stays until the stage goes, as the ground of the result screens.
class VictoryScene : public Object {
 public:
  explicit VictoryScene(StateBattle& battle);

  // Behind the cover: clears the fight away, and sets up the first of the battle's user contexts, if there is one.
  Task<> Prepare();
  // Ends after `seconds`, or at once without an MVP.
  Task<> Play(float fadeInTime, float seconds);

 private:
  RigidPose FindPlace(int32_t mvpObjectId) const;
  void ClearTheStage() const;
  Task<> MakeMvp(Battle::UserContext context, RigidPose place);

  Ref<StateBattle> battle;
  Ref<PlayerClient> mvp;
  AssetRef<Template> cameraWork;
  AssetRef<UIEventSettings> settings;
  Ref<UIBattleResult> view;
};

}  // namespace Qel
