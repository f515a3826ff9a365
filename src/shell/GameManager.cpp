/*
 * Holds what outlives a single state: the running state itself, the cameras of the first scene,
 * the served settings and the target frame time. OnCreate finds the cameras, sets the frame rate
 * and enters the first state. Setup indexes the virtual cameras by name and sets `ready`, and
 * until then FrameStep broadcasts no safe area. Enter only replaces `currentGameState`, so ending
 * the previous state is left to the caller.
 */
#include "shell/GameManager.h"

#include "core/ISafeAreaEventHandler.h"
#include "core/game/Broadcast.h"
#include "core/helpers/SceneHelpers.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/base/Log.h"
#include "engine/cameras/CameraBrain.h"
#include "engine/fields/Fields.h"
#include "engine/net/NameLookup.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Search.h"
#include "shell/GameState.h"
#include "shell/settings/CameraSettings.h"
#include "shell/settings/InputSettings.h"
#include "shell/settings/QualityLevelSettings.h"
#include "shell/settings/ServedSettings.h"

namespace Qel {
namespace {

const Registered<GameManager> registered;

// The map is made on first use, because destinations are registered from static objects in other
// source files, and the order in which those are initialised isn't fixed.
std::map<Destination, ComponentClass*>& DestinationStates() {
  static std::map<Destination, ComponentClass*> states;
  return states;
}

}  // namespace

bool GameManager::IsServer() { return Application::I()->isServer; }

void GameManager::Environment::Fields(FieldVisitor& f) { f("targetFrameRate", targetFrameRate); }

void GameManager::Fields(FieldVisitor& f) {
  f("environment", environment);
  f("qualityLevelSettings", qualityLevelSettings);
  f("cameraSettings", cameraSettings);
  f("inputSettings", inputSettings);
  f("battleStageId", battleStageId);
  f("isDebugServer", isDebugServer);
}

void GameManager::OnCreate() {
  // Going on would enter a second first state.
  if (IsPendingDestroy()) return;  // this is a duplicate of the singleton
  FindCameras();
  ApplyFrameRate();
  currentGameState = object->Get<GameState>();  // a developer's scene brings its own first state
  if (!currentGameState) Enter(Destination::Boot);
  // The references to cameras that are gathered here and in Setup are used for the whole run, so
  // their objects must survive the loading of other scenes.
  for (const Ref<SceneObject>& root : FindRootObjects()) Scenes::I()->KeepAcrossLoads(*root);
}

void GameManager::RegisterDestination(Destination destination, ComponentClass& state) {
  DestinationStates()[destination] = &state;
}

Ref<GameState> GameManager::Enter(Destination destination) {
  // A destination that isn't registered gives null, and the program is then left without a running
  // state.
  ComponentClass* const state = DestinationStates()[destination];
  currentGameState = state ? static_cast<GameState*>(&object->Add(*state)) : nullptr;
  return currentGameState;
}

void GameManager::FindCameras() {
  mainCamera = Camera::Main();
  if (mainCamera) cameraBrain = mainCamera->object->Get<CameraBrain>();
  uiCamera = Camera::Named("UICamera");
  uiCameraModal = Camera::Named("UICameraModal");
  topPlayerCamera = Camera::Named("TopPlayerCamera");
  if (topPlayerCamera) topPlayerCamera->object->SetActive(false);
}

void GameManager::Setup() {
  constexpr std::string_view Suffix = "VirtualCamera";
  for (const Ref<VirtualCamera>& camera : FindObjectsOfType<VirtualCamera>()) {
    // "IdleVirtualCamera" is stored as "Idle". Without the suffix, find returns npos and substr
    // keeps the whole name. If two cameras share a name, emplace keeps the first.
    const std::string& name = camera->object->name;
    virtualCameras.emplace(name.substr(0, name.find(Suffix)), camera);
  }
  Screen::I()->reshaped.Add(this, &GameManager::OnOrientationChanged);
  // The event reports only later changes, so the present orientation is applied by hand.
  OnOrientationChanged();
  ready = true;
}

Ref<VirtualCamera> GameManager::VirtualCameraNamed(std::string_view name) const {
  const auto found = virtualCameras.find(name);
  return found == virtualCameras.end() ? nullptr : found->second;
}

void GameManager::OnOrientationChanged() const {
  for (const auto& [name, camera] : virtualCameras) {
    const CameraInfo* info = cameraSettings ? cameraSettings->GetCamera(name) : nullptr;
    // A camera keeps its own lens if it has no entry or if the entry's value is negative, which is
    // the default.
    if (camera && info && info->FieldOfView() >= 0) camera->lens.fieldOfView = info->FieldOfView();
  }
}

void GameManager::ApplyFrameRate() {
  // A reference, so the assignment below changes the engine's own setting. A configured 60 gives a
  // frame time of 1/60 s, about 0.0167. With 0, the time is derived from the rate that the engine
  // already has.
  int& rate = Application::I()->targetFrameRate;
  if (environment.targetFrameRate > 0) rate = environment.targetFrameRate;
  targetFrameTime = 1.0f / static_cast<float>(rate);
}

Task<> GameManager::GetHostAddresses() {
  try {
    const std::vector<std::string> addresses = co_await LookUpHost(serverHost);
    serverIPAddress = addresses.front();
  } catch (const NetError& error) {
    // The error ends here, so whoever awaits this task must look at `serverIPAddress` to learn
    // whether there is an address.
    Log::Warning("the battle server's address is not known: {}", error.what());
  }
}

Task<> GameManager::LoadSettingsFromAssetBundle() {
  // The old assets must go first: emplace never replaces an entry, so it would keep the old asset
  // and the new one would be released.
  ReleaseSettings();
  for (const ServedSettingsEntry* entry : ServedSettingsEntry::All()) {
    const AssetRef<Asset> loaded = co_await entry->load(entry->path);
    // A previous state's load may still have been running. Both loads then hold a reference, so release one.
    if (loaded && !servedSettings.emplace(entry->type, loaded).second) ResourceManager::I()->ReleaseAsset(loaded);
  }
}

void GameManager::ReleaseSettings() {
  // The exchange empties the map before the first release, so Settings no longer hands out these
  // assets, and a second call has nothing to release twice.
  for (const auto& [type, asset] : std::exchange(servedSettings, {})) ResourceManager::I()->ReleaseAsset(asset);
}

void GameManager::FrameStep() {
  const Rect safeArea = Screen::I()->SafeArea();
  // The area is compared only once `ready` is set, so a change before that isn't lost but is
  // broadcast in the first frame afterwards.
  if (!ready || safeArea == previousSafeArea) return;
  previousSafeArea = safeArea;
  Game::Event::Broadcast<ISafeAreaEventHandler>(safeArea, &ISafeAreaEventHandler::OnSafeAreaChanged);
}

}  // namespace Qel
