#include "battle/result/VictoryScene.h"

#include "actor/Actor.h"
#include "assets/ResourceManager.h"
#include "audio/SoundManager.h"
#include "battle/attack/ShotRay.h"
#include "battle/client/BattleClient.h"
#include "battle/cockpit/KillCameraController.h"
#include "battle/player/roles/PlayerClient.h"
#include "battle/player/states/PlayerStates.h"
#include "battle/result/TearDown.h"
#include "battle/result/screens/UIBattleResult.h"
#include "battle/session/StateBattle.h"
#include "battle/settings/BattleParamSettings.h"
#include "battle/stage/Stage.h"
#include "battle/stage/VictorySquare.h"
#include "core/game/CharacterRecord.h"
#include "engine/assets/Settings.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/fields/Fields.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Lighting.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Search.h"
#include "engine/task/Awaiters.h"
#include "engine/timeline/PlayableDirector.h"
#include "render/outline/OutlineController.h"
#include "render/scene/SceneOptimizationRuntime.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/screens/Motions.h"

namespace Qel {
namespace {

const RegisteredSettings<UIEventSettings> eventSettingsClass;

std::optional<RigidPose> TryFindVictorySquareOrigin() {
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

// Where the film's camera goes, in the film's own axes.
std::vector<Vec3> CameraPath(const SceneObject& film) {
  constexpr double SampleSeconds = 0.2;
  const Ref<PlayableDirector> director = film.Get<PlayableDirector>();
  const Ref<VirtualCamera> camera = film.GetInChildren<VirtualCamera>();
  std::vector<Vec3> path;
  if (!director || !camera) return path;
  for (double time = 0; time <= director->Duration(); time += SampleSeconds) {
    director->SetTime(time);
    director->Evaluate();
    path.push_back(film.PointToLocal(camera->object->Position()));
  }
  director->SetTime(0);
  director->Evaluate();
  return path;
}

// Turns the film as little as possible, so that nothing hides the MVP from its camera. If something does on every side,
// it takes the side where that is shortest.
Quat FindOpenSide(const RigidPose& place, std::span<const Vec3> cameraPath) {
  constexpr int Sides = 24;
  constexpr float ChestHeight = 1.1f;
  constexpr float LensRadius = 0.3f;
  const auto countHidden = [&](const Quat& rotation) {
    const Vec3 chest = place.position + Vec3(0, ChestHeight, 0);
    return std::ranges::count_if(cameraPath, [&](const Vec3& point) {
      const Vec3 way = place.position + rotation * point - chest;
      return bool(Physics::SphereCast({chest, way}, LensRadius, glm::length(way), {ObstacleLayers, Side::Client}));
    });
  };
  Quat best = place.rotation;
  ptrdiff_t least = countHidden(best);
  for (int i = 1; i < Sides && least > 0; ++i) {
    const float yaw = float(i % 2 ? i + 1 : -i) / 2 * 360 / Sides;
    const Quat turned = FromEuler({0, yaw, 0}) * place.rotation;
    if (const ptrdiff_t hidden = countHidden(turned); hidden < least) {
      least = hidden;
      best = turned;
    }
  }
  return best;
}

// It is animated and drawn in full wherever the camera looks.
void SetupMVP_TeamPlayerObjectValue(PlayerClient& player) {
  player.actor->ChangeAnimatorCullingMode(/*alwaysAnimate=*/true);
  player.actor->ForceDisableOutline();
  player.actor->SetShadowForMvpCutscene();
}

}  // namespace

void UIEventSettings::BattleResultTimes::Fields(FieldVisitor& f) { f("mvpNameShowTiming", mvpNameShowTiming); }
void UIEventSettings::Fields(FieldVisitor& f) { f("battleResult", battleResult); }

VictoryScene::VictoryScene(StateBattle& battle) : battle(&battle) {}

Task<> VictoryScene::Prepare(std::vector<Battle::UserContext> mvpTeammates) {
  co_await ClearTheStage();
  if (battle->userContexts.empty()) co_return;
  const Battle::UserContext best = battle->userContexts.front();
  const RigidPose place = FindPlace(best.result.objectId);
  VictorySquareManager::I()->OnVictorySquareLoaded();
  ApplyResultLight();
  co_await All(SetupMVP(best, std::move(mvpTeammates), place).EndWith(this), WaitForSceneLOD(place.position));
  view = co_await UIManager::I()->Register<UIBattleResult>(UI::Canvas::Battle, "UI/Battle/UIBattleResult", this);
  view->object->SetActive(false);
}

RigidPose VictoryScene::FindPlace(int32_t mvpObjectId) const {
  if (battle->HasVictorySquare()) return TryFindVictorySquareOrigin().value_or(RigidPose());
  const Ref<PlayerShared> player = battle->GetPlayer(mvpObjectId);
  return player ? RigidPose{player->GetOwnerPosition(), player->GetOwnerRotation()} : RigidPose();
}

Task<> VictoryScene::ClearTheStage() const {
  TearDown::RemoveBuffEffectAllPlayers(*battle);
  TearDown::HideAllPlayers(*battle);
  if (const auto killCamera = FindObjectOfType<KillCameraController>()) killCamera->object->SetActive(false);
  SoundManager::I()->StopAllSes();
  SoundManager::I()->StopAllVoices();
  return TearDown::DestroyNetworkObjects(battle);
}

Task<Ref<PlayerClient>> VictoryScene::SetupMVP_CombineParts(Battle::UserContext context, RigidPose place) {
  const std::optional<Game::Character> gang = context.userData.characterCustomData;
  if (!gang || !gang->Record()) co_return nullptr;
  const bool isLoaded =
      co_await ResourceManager::I()->LoadGangResourcesForBattle(*gang, /*includeGangSkillCameraPrefab=*/false);
  if (!isLoaded) co_return nullptr;

  // Without an object id, nothing from the server reaches it.
  const Ref<PlayerClient> player =
      battle->battleClient->AddPlayer(0, context.result.teamId, context.userData, place.position, place.rotation);
  player->Setup();
  player->rigidbody->frozenPosition = player->rigidbody->frozenRotation = Rigidbody::Frozen::All();
  co_await player->actor->CombineParts(Actor::CombineQuality::Full());
  SetupMVP_TeamPlayerObjectValue(*player);
  co_return player;
}

Task<> VictoryScene::SetupMVP(Battle::UserContext context, std::vector<Battle::UserContext> mvpTeammates,
                              RigidPose place) {
  mvp = co_await SetupMVP_CombineParts(context, place).EndWith(this);
  if (!mvp) co_return;
  for (const Battle::UserContext& mate : mvpTeammates) {
    const Ref<PlayerClient> body = co_await SetupMVP_CombineParts(mate, place).EndWith(this);
    if (body) teammates.push_back(body);
  }
  const Ref<ResourceManager> resources = ResourceManager::I();
  const Game::CharacterRecord* record = context.userData.characterCustomData->Record();
  cameraWork = co_await resources->GetOrLoadAsset<Template>(record->BattleResultMVPEventObjectPath(), "prefab");
  settings = co_await resources->GetOrLoadAsset<UIEventSettings>(record->UIEventSettingsPath(), "asset");
  battle->outlineController->UpdateRenderers();
}

void VictoryScene::SetupMVP_PlayableDirector() {
  const Ref<SceneObject> film =
      cameraWork ? Instantiate(cameraWork, mvp->GetOwnerPosition(), mvp->GetOwnerRotation()) : nullptr;
  if (film && !battle->HasVictorySquare()) {
    film->SetRotation(FindOpenSide({film->Position(), film->Rotation()}, CameraPath(*film)));
    mvp->SetStartRotation(film->Rotation());
  }
  for (size_t i = 0; i < teammates.size(); ++i) {
    const Ref<SceneObject> place = film ? film->FindDeepChild(fmt::format("ch_pos_01_{:02}", i + 1)) : nullptr;
    teammates[i]->object->SetActive(bool(place));
    if (!place) continue;
    teammates[i]->SetStartPosition(place->Position());
    teammates[i]->SetStartRotation(place->Rotation());
    teammates[i]->States().gameEvent.Begin(PlayerStateGameEvent::Type::BattleWin_MVPTeammate);
  }
  GameManager::I()->cameraBrain->Cut();
}

void VictoryScene::SetupUI_MainResult(float fadeInTime) const {
  const float timing = settings ? settings->battleResult.mvpNameShowTiming : 0;
  view->Setup(battle->userContexts.front(), fadeInTime, timing > 0 ? timing : UIBattleResult::DefaultMvpNameShowTiming);
  view->object->SetActive(true);
}

Task<> VictoryScene::Play(float fadeInTime, float seconds) {
  if (!mvp) co_return;
  SetupMVP_PlayableDirector();
  SoundManager::I()->targetPosition = mvp->GetOwnerPosition();
  SetupUI_MainResult(fadeInTime);

  // The leap begins when the cover has thinned enough to see it.
  co_await Motions::Wait(fadeInTime / 2);
  mvp->States().gameEvent.Begin(PlayerStateGameEvent::Type::BattleWin);
  co_await Motions::Wait(seconds);
  view->object->SetActive(false);
}

}  // namespace Qel
