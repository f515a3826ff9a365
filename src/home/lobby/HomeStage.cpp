/*
 * Builds the backdrop of the lobby from one street scene, a camera placed in it and the player's
 * gang. Load starts AssembleGang before it asks for the scene, so both run side by side and the
 * slower one sets the waiting time. The gang is built under a temporary object far below the
 * origin and moves into the scene once both are there. The camera is taken over as soon as the
 * scene has loaded, without waiting for the gang.
 */
#include "home/lobby/HomeStage.h"

#include "actor/ActorPlayer.h"
#include "assets/Assets.h"
#include "assets/ResourceManager.h"
#include "battle/protocol/values/PlayerStateId.h"
#include "engine/base/Finally.h"
#include "engine/cameras/VirtualCamera.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "online/net/ProtocolEx.h"
#include "online/user/UserManager.h"
#include "shell/GameManager.h"

namespace Qel::HomeStage {
namespace {

constexpr int LobbyCameraPriority = 100;  // above every camera that a battle leaves raised
constexpr const char* SceneName = "home_02_00";
constexpr float BackstageHeight = -500;

Ref<SceneObject> RootNamed(const Scene& scene, std::string_view name) {
  for (const Ref<SceneObject>& root : scene.Roots()) {
    if (root->name == name) return root;
  }
  throw std::runtime_error(fmt::format("{} has no {}", scene.Describe(), name));
}

// The game's camera has the player's quality settings, so it replaces the scene's camera.
void TakeOverView(Ref<SceneObject> marker) {
  const Camera& original = *marker->Get<Camera>();
  VirtualCamera& camera = *GameManager::I()->VirtualCameraNamed("HomeLobby");
  camera.object->SetPose(marker->Position(), marker->Rotation());
  // `original` is a part of the marker, so pose and lens have to be copied before DestroyNow
  // removes it.
  camera.lens = {original.fieldOfView, original.nearClip, original.farClip};
  camera.SetPriority(LobbyCameraPriority);
  DestroyNow(marker);
}

// The gang is assembled while the street loads, so it waits hidden, outside any scene. Returns null without a template.
Task<Ref<ActorPlayer>> AssembleGang(Task<> tables, Ref<SceneObject> backstage) {
  co_await tables;
  const Game::Character character = ProtocolEx::ToBattle(UserManager::I()->GetMainCharacter());
  const std::string path = Game::CharacterRoster::At(character.characterId).HomeActorPrefabPath();
  const AssetRef<Template> model = co_await ResourceManager::I()->GetOrLoadAsset<Template>(path, "prefab");
  // The backstage can be gone by now: if Load has ended during the awaits above, its guard has
  // destroyed it.
  if (!model || !backstage) co_return nullptr;
  const Ref<ActorPlayer> gang = Instantiate(model, backstage)->Get<ActorPlayer>();
  gang->character = character;
  gang->Setup(false);
  co_await gang->CombineParts(Actor::CombineQuality::Full());
  co_return gang;
}

}  // namespace

Task<> Load(Task<> tables) {
  const Ref<SceneObject> backstage = SceneObject::Create("Backstage");
  // Runs on every way out, failures included. After a normal end the gang hangs under the scene's
  // "Player", so it is not destroyed along with its former parent.
  const Finally cleared([backstage] { Destroy(backstage); });
  backstage->SetPosition(Axis::Up * BackstageHeight);
  Scenes::I()->KeepAcrossLoads(*backstage);
  const Task<Ref<ActorPlayer>> assembling = AssembleGang(tables, backstage);

  const Ref<Scene> scene = co_await StageAssets::LoadSceneAsync(SceneName, SceneMode::Single);
  TakeOverView(RootNamed(*scene, "Main Camera"));
  const Ref<ActorPlayer> gang = co_await assembling;
  if (!gang) co_return;
  // Keeping the local pose drops the backstage's height of -500. Keeping the world pose would
  // leave the gang down there.
  gang->object->SetParent(RootNamed(*scene, "Player"), Keep::LocalPose);
  gang->CheckBlendshapeCount();
  gang->SetFacialState(PlayerStateId::Idle);
  gang->IdleCenter();
}

}  // namespace Qel::HomeStage
