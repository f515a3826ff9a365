// The stages that prepare the street, and the one that ends the battle.

#include "battle/client/BattleClient.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/loot/TreasureChest.h"
#include "battle/player/roles/LocalPlayer.h"
#include "battle/player/roles/PlayerServer.h"
#include "battle/rules/StateBattleTutorial.h"
#include "battle/server/BattleServer.h"
#include "battle/session/StateBattle.h"
#include "battle/tutorial/BattleTutorialSequence.h"
#include "engine/fields/Fields.h"
#include "engine/scene/NameSearch.h"
#include "engine/scene/Template.h"
#include "engine/task/Awaiters.h"

namespace Qel {

// Places the obstacles, a chest and perhaps the elite, unless they are there. The TreasureChestSpawnArea on its object
// may describe the chest, which stands where that object does. The first set-up of a battle also places the player:
// after a restart the lessons go on where they were.
class BattleTutorialStage_Begin final : public BattleTutorialSequence {
 public:
  void Fields(FieldVisitor& f) override {
    f("delaySeconds", delaySeconds);
    f("obstaclePrefab", obstaclePrefab);
    f("treasureChestName", treasureChestName);
    f("playerDefaultPosition", playerDefaultPosition);
    f("enemyDefaultPosition", enemyDefaultPosition);
    f("enemyMaxHp", enemyMaxHp);
    f("enemyDollars", enemyDollars);
  }

 private:
  static constexpr const char* EnemyName = "TutorialElite";
  static constexpr int32_t EnemyType = 11;

  Task<> Run() override {
    ShowPad(false);
    if (delaySeconds > 0) co_await Delay(delaySeconds);
    // Nobody becomes the top player before the stage that brings the elite.
    battle->battleClient->isLockByTutorial = !enemyDefaultPosition;
    if (!FindObjectNamed(ObstacleObjectName)) PlaceObstaclesAndPlayer();
    if (!FindObjectNamed(treasureChestName)) PlaceChest();
    if (enemyDefaultPosition) co_await BringElite();
  }

  void PlaceObstaclesAndPlayer() {
    // A stage without obstacles gets an empty object, so that the next set-up leaves the player alone.
    const Ref<SceneObject> obstacles = obstaclePrefab ? Instantiate(obstaclePrefab) : SceneObject::Create("");
    obstacles->name = ObstacleObjectName;
    Player().SetStartPosition(playerDefaultPosition);
    battle->cockpit->Warp(playerDefaultPosition, {});
  }

  void PlaceChest() {
    const RigidPose pose{object->Position(), object->Rotation()};
    Ref<TreasureChestSpawnArea> description = object->Get<TreasureChestSpawnArea>();
    if (!description) {
      description = object->GetOrAdd<TreasureChestSpawnArea>();
      description->tier = enemyDefaultPosition ? TreasureChestType::CashTransportCar : TreasureChestType::ATM;
      description->maxHp = 500;
      description->goldDropNum = 20;
      description->goldValueMin = description->goldValueMax = 49000;
    }
    const Ref<TreasureChestServer> chest = battle->battleServer->AddTreasureChest(*description, pose);
    chest->object->name = treasureChestName;
  }

  Task<> BringElite() {
    if (Elite()) co_return;
    const RigidPose pose{*enemyDefaultPosition, FromEuler({0, 180, 0})};
    const Ref<PlayerServer> elite = co_await battle->battleServer->AddEnemy({.enemyTypeIndex = EnemyType}, pose);
    elite->object->name = EnemyName;
    elite->InitBot();
    elite->UpdateComputerStats();
    elite->status.maxHp.SetValue(enemyMaxHp);
    elite->status.hp.SetValue(float(enemyMaxHp));
    elite->status.gold.SetValue(enemyDollars);
    SetEliteAwake(false);
  }

  float delaySeconds = 0;
  AssetRef<Template> obstaclePrefab;
  std::string treasureChestName;
  Vec3 playerDefaultPosition{-100, 0, -370};
  std::optional<Vec3> enemyDefaultPosition;
  int32_t enemyMaxHp = 600;
  int32_t enemyDollars = 5000;
};

// Ends the battle.
class BattleTutorialStage_End final : public BattleTutorialSequence {
  Task<> Run() override {
    Rule().battleTutorialFinish = true;
    return {};
  }
};

namespace {
const Registered<BattleTutorialStage_Begin, BattleTutorialStage_End> setUpStages;
}

}  // namespace Qel
