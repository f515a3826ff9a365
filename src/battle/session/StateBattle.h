#pragma once

#include <memory>
#include <string>
#include <vector>

#include "audio/IBgmChooser.h"
#include "battle/session/IAfterBattle.h"
#include "battle/session/StateBattleRule.h"
#include "battle/session/UserContext.h"
#include "engine/object/Asset.h"
#include "engine/object/Own.h"
#include "shell/GameState.h"
#include "shell/settings/IConfigEventHandler.h"
#include "ui/framework/manager/UI.h"

namespace StageData {
class Item;
}
namespace Home {
class GetBattleResult_Res;
}

namespace Qel {

class AssetProgress;
class BattleClient;
class BattleHost;
class BattleResult;
class BattleServer;
class Camera;
class Cockpit;
class OutlineController;
class PlayerShared;
class Template;
struct StageSettings;

// The application state that runs one battle, and owns all of it: the stage, the rule, the server's role, the client's
// role and the cockpit. A battle server has only the server's role, an online client only the client's, and an
// offline battle both, joined through memory. docs/battle.md tells how they work together.
class StateBattle : public GameState, public IConfigEventHandler, public IBgmChooser {
 public:
  using Regulation = Battle::Regulation;
  using ResultResponse = std::shared_ptr<const ::Home::GetBattleResult_Res>;
  static constexpr int StepOrder = StepPlace::Session;

  // One line of the battle's chat.
  struct MessageLog {
    enum class Type { Normal, System, SystemWarning, SystemError, ChatGreeting, ChatStrategy };
    Type type = Type::Normal;
    int32_t objectId = 0;
    int64_t userId = 0;
    std::string message;
    float time = 0;
  };

  StateBattle();
  ~StateBattle() override;
  // Null unless it is the running state.
  static Ref<StateBattle> Running();
  void FrameStep() override;

  // Leaves for the home, which gets the result. Only the first exit of any kind counts.
  void Exit(ResultResponse response = nullptr);
  // Leaves for the boot.
  void ExitForMaintenance();
  bool IsExiting() const { return isExit; }

  bool IsReady() const { return rule && rule->IsReady(); }
  // The rule, if it is a T.
  template <class T>
  Ref<T> RuleAs() const {
    return rule.As<T>();
  }
  // Whether the sequence at the end has begun.
  bool IsResultStarted() const { return isBattleResultStarted; }
  bool HasVictorySquare() const;
  // Seconds since the battle state began: of real time, and of game time.
  float Time() const;
  float ElapsedTime() const { return elapsedTime; }
  // The server's player where there is a server, else the client's. May be empty.
  Ref<PlayerShared> GetPlayer(int32_t objectId) const;

  // Puts a new cockpit of that kind in the place of the present one, which hands over the player that it shows.
  template <class T>
  Task<Ref<Cockpit>> ChangeCockpit() {
    return ChangeCockpit({ClassOf<T>()});
  }
  bool IsChangingCockpit() const { return isChangingCockpit; }
  // Enemies stay as they are.
  void SetAllPlayersVisible(bool visible);
  // The controls and the floating widgets. They show when no reason hides them.
  void SetCockpitVisible(bool visible, UI::DisableFlag reason);
  void OnConfigChanged(const Config& config) override;
  std::optional<int32_t> ChooseBgmId(const ::GangData::Item& gang, bool isDeliveryMode) const override;

  // Whoever switches to the battle sets these two.
  Regulation regulation;
  Battle::UserData battleUserData;

  Own<BattleHost> host;  // on a battle server, and offline if the bots are named

  Ref<StateBattleRule> rule;
  Own<BattleResult> battleResult;
  Own<BattleServer> battleServer;  // not on an online client
  Own<BattleClient> battleClient;  // not on a battle server; the same goes for all from `cockpit` on
  const ::StageData::Item* stageData = nullptr;
  AssetRef<StageSettings> stageSettings;
  AssetRef<Template> attackServerPrefab;
  std::vector<Battle::UserContext> userContexts;  // filled at the end
  bool isBattleResultStarted = false;

  Ref<Cockpit> cockpit;
  Ref<SceneObject> lookPoint;  // what the cameras follow
  Ref<SceneObject> lookPointAim;
  Ref<SceneObject> topPlayerLookPoint;
  Ref<Camera> topPlayerCamera;  // films the richest player for the stage's screens
  Ref<OutlineController> outlineController;
  std::vector<MessageLog> messageLogs;

 private:
  void OnCreate() override;
  void OnStart() override;
  void OnDestroy() override;

  Task<> Supervise();
  Task<> Start();
  Task<> LoadSettings();
  Task<> LoadStage();
  void UpdateAssetProgress() const;
  Task<> SetupView();
  Task<Ref<Cockpit>> ChangeCockpit(Borrowed<ComponentClass> kind);
  void TearDownView();

  Task<> Leave(Destination destination, ResultResponse response);
  Task<> WindDown(Destination destination);
  void CleanUp();

  Task<> starting;
  std::shared_ptr<const AssetProgress> assetProgress;  // of the scene that is being loaded
  Ref<SceneObject> cockpitObject;
  double startTime = 0;
  float elapsedTime = 0;
  bool isExit = false;
  bool isChangingCockpit = false;
};

}  // namespace Qel
