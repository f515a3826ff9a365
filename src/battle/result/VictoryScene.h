#pragma once

#include "battle/session/UserContext.h"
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

  // Behind the cover: clears the fight away, and sets up the first of the battle's user contexts, if there is one. The
  // team mates stand beside the MVP as far as the gang's camera work has places for them; no rule names any so far.
  Task<> Prepare(std::vector<Battle::UserContext> mvpTeammates = {});
  // Ends after `seconds`, or at once without an MVP.
  Task<> Play(float fadeInTime, float seconds);

 private:
  RigidPose FindPlace(int32_t mvpObjectId) const;
  Task<> ClearTheStage() const;
  // Empty if the gang can't be loaded.
  Task<Ref<PlayerClient>> SetupMVP_CombineParts(Battle::UserContext context, RigidPose place);
  Task<> SetupMVP(Battle::UserContext context, std::vector<Battle::UserContext> mvpTeammates, RigidPose place);
  void SetupMVP_PlayableDirector();
  void SetupUI_MainResult(float fadeInTime) const;

  Ref<StateBattle> battle;
  Ref<PlayerClient> mvp;
  std::vector<Ref<PlayerClient>> teammates;
  AssetRef<Template> cameraWork;
  AssetRef<UIEventSettings> settings;
  Ref<UIBattleResult> view;
};

}  // namespace Qel
