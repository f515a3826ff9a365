#include "battle/result/VictoryScene.h"

#include "actor/Actor.h"
#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/KillCameraController.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/result/screens/UIBattleResult.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/stage/Stage.h"
#include "battle/stage/VictorySquare.h"
#include "core/game/CharacterRecord.h"
#include "engine/assets/Settings.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Lighting.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Search.h"
#include "engine/task/Awaiters.h"
#include "render/outline/OutlineController.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "ui/framework/manager/UIManager.h"

namespace Qel {
namespace {

const RegisteredSettings<UIEventSettings> eventSettingsClass;

std::optional<RigidPose> FindVictorySquareOrigin() {
  for (const Ref<Scene>& scene : Scenes::I()->All()) {
    for (const Ref<SceneObject>& root : scene->Roots()) {
      for (const Ref<GreetingArea>& area : root->GetAllInChildren<GreetingArea>(Inactive::Include)) {
        if (area->isResultArea) return RigidPose{area->object->Position(), area->object->Rotation()};
      }
    }
  }
  return std::nullopt;
}

Task<> WaitForSceneLOD(Vec3 position) {
  constexpr float PatienceSeconds = 10;
  const Ref<SceneObject> proxy = SceneObject::Create("LODViewPositionProxy");
  proxy->SetPosition(position);
  proxy->Add<SceneOptimizationViewPositionProxy>();
  co_await NextFrame(2);
  const Ref<SceneOptimizationRuntime> streaming = SceneOptimizationRuntime::Current();
  for (float waited = 0; streaming && streaming->IsDirty() && waited < PatienceSeconds; waited += Time::Delta()) {
    co_await NextFrame();
  }
}

void ApplyResultLight() {
  const BattleParamSettings::ResultLight& wanted = BattleParams().resultLight;
  if (!wanted.manualSetting) return;
  for (const Ref<Light>& light : FindObjectsOfType<Light>()) {
    if (light->object->name != "Directional Light_Mix") continue;
    light->intensity = wanted.intensity;
    light->color = wanted.color;
    light->object->SetRotation(FromEuler(wanted.angle));
  }
}

}  // namespace

void UIEventSettings::BattleResultTimes::Fields(FieldVisitor& f) { f("mvpNameShowTiming", mvpNameShowTiming); }
void UIEventSettings::Fields(FieldVisitor& f) { f("battleResult", battleResult); }

VictoryScene::VictoryScene(StateBattle& battle) : battle(&battle) {}

Task<> VictoryScene::Prepare() {
  if (battle->userContexts.empty()) co_return ClearTheStage();
  const Battle::UserContext best = battle->userContexts.front();
  const RigidPose place = FindPlace(best.result.objectId);
  ClearTheStage();
  VictorySquareManager::I()->OnVictorySquareLoaded();
  ApplyResultLight();
  co_await All(MakeMvp(best, place).EndWith(this), WaitForSceneLOD(place.position));
  view = co_await UIManager::I()->Register<UIBattleResult>(UI::Canvas::Battle, "UI/Battle/UIBattleResult", this);
  view->object->SetActive(false);
}

RigidPose VictoryScene::FindPlace(int32_t mvpObjectId) const {
  if (battle->HasVictorySquare()) return FindVictorySquareOrigin().value_or(RigidPose());
  const Ref<PlayerShared> player = battle->GetPlayer(mvpObjectId);
  return player ? RigidPose{player->GetOwnerPosition(), player->GetOwnerRotation()} : RigidPose();
}

// The objects are only switched off: both roles still list them, and they go with the stage.
void VictoryScene::ClearTheStage() const {
  for (const Ref<NetworkShared>& each : FindObjectsOfType<NetworkShared>()) {
    if (each) each->object->SetActive(false);
  }
  if (const auto killCamera = FindObjectOfType<KillCameraController>()) killCamera->object->SetActive(false);
  SoundManager::I()->StopAllSes();
}

Task<> VictoryScene::MakeMvp(Battle::UserContext context, RigidPose place) {
  const Ref<ResourceManager> resources = ResourceManager::I();
  const std::optional<Game::Character> gang = context.userData.characterCustomData;
  const Game::CharacterRecord* record = gang ? gang->Record() : nullptr;
  if (!record) co_return;
  const bool isLoaded = co_await resources->LoadGangResourcesForBattle(*gang, false);
  if (!isLoaded) co_return;
  cameraWork = co_await resources->GetOrLoadAsset<Template>(record->BattleResultMVPEventObjectPath(), "prefab");
  settings = co_await resources->GetOrLoadAsset<UIEventSettings>(record->UIEventSettingsPath(), "asset");

  // Without an object id, nothing from the server reaches it.
  mvp = battle->battleClient->AddPlayer(0, context.result.teamId, context.userData, place.position, place.rotation);
  mvp->Setup();
  mvp->rigidbody->frozenPosition = mvp->rigidbody->frozenRotation = Rigidbody::Frozen::All();
  co_await mvp->actor->CombineParts(Actor::CombineQuality::Full());
  mvp->actor->ChangeAnimatorCullingMode(true);
  mvp->actor->ForceDisableOutline();
  battle->outlineController->UpdateRenderers();
}

Task<> VictoryScene::Play(float fadeInTime, float seconds) {
  if (!mvp) co_return;
  if (cameraWork) Instantiate(cameraWork, mvp->GetOwnerPosition(), mvp->GetOwnerRotation());
  GameManager::I()->cameraBrain->Cut();
  SoundManager::I()->targetPosition = mvp->GetOwnerPosition();
  view->Setup(battle->userContexts.front(), settings ? settings->battleResult.mvpNameShowTiming : 0);

  // The leap begins when the cover has thinned enough to see it.
  if (fadeInTime > 0) co_await NextTime(fadeInTime / 2);
  mvp->States().gameEvent.Begin(PlayerStateGameEvent::Type::BattleWin);
  if (seconds > 0) co_await NextTime(seconds);
  view->object->SetActive(false);
}

}  // namespace Qel
