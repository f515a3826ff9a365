#pragma once

#include <map>
#include <string>
#include <typeindex>

#include "core/IGameSystem.h"
#include "core/Singleton.h"
#include "engine/object/Asset.h"

namespace Qel {

class Camera;
class CameraBrain;
class GameState;
class VirtualCamera;
struct CameraSettings;
struct InputSettings;
struct QualityLevelSettings;

// Switches that a developer's menu can turn.
struct SystemSettingsContainer {
  bool enableSceneOptimization = true;
};

// A state that code on a lower floor switches to without knowing its class. See RegisteredDestination.
enum class Destination { Boot, Home };

// The root of the application. The running state is a component on its object, and it holds the data that one state
// passes to the next. It is part of the first scene, and lives for the whole run.
class GameManager : public Singleton<GameManager>, public IGameSystem {
 public:
  // Whether this process is a battle server and no player's client.
  static bool IsServer();

  void Fields(FieldVisitor& f) override;
  void Setup() override;
  bool IsReady() const override { return ready; }
  void FrameStep() override;

  // Makes a new State the running one, without ending the previous one. States call GameState::SwitchTo instead.
  template <class State>
  Ref<State> Enter() {
    const Ref<State> state = object->Add<State>();
    currentGameState = state;
    return state;
  }

  // The same for the state that is registered for `destination`. Returns empty if this program has none.
  Ref<GameState> Enter(Destination destination);
  static void RegisterDestination(Destination destination, ComponentClass& state);

  // Looks `serverHost` up, and puts its first address into `serverIPAddress`. A failure leaves that as it was.
  Task<> GetHostAddresses();

  // Releases the served settings and loads them again, one by one. The home and the battle call it when they start. An
  // asset that can't be loaded is logged and stays empty. A class is added with a ServedSettings in its own file.
  Task<> LoadSettingsFromAssetBundle();
  void ReleaseSettings();
  // Returns an empty reference until the settings are loaded.
  template <class T>
  AssetRef<T> Settings() const {
    const auto found = servedSettings.find(typeid(T));
    return found == servedSettings.end() ? nullptr : AssetRef<T>(static_cast<T*>(found->second.Get()));
  }

  // "Idle" is the object "IdleVirtualCamera" of the first scene. May be empty.
  Ref<VirtualCamera> VirtualCameraNamed(std::string_view name) const;

  // The seconds that a frame is meant to take.
  float TargetFrameTime() const { return targetFrameTime; }

  Ref<GameState> currentGameState;
  SystemSettingsContainer systemSettings;
  AssetRef<QualityLevelSettings> qualityLevelSettings;
  AssetRef<CameraSettings> cameraSettings;
  AssetRef<InputSettings> inputSettings;

  // Each is empty if the first scene has none.
  Ref<Camera> mainCamera;
  Ref<Camera> uiCamera;
  Ref<Camera> uiCameraModal;
  Ref<Camera> topPlayerCamera;   // its object is switched off until a battle wants it
  Ref<CameraBrain> cameraBrain;  // the main camera's

  // The battle to join: the home fills these.
  std::string serverHost;
  std::string serverIPAddress;
  int serverPort = 0;

  // For a battle server.
  std::string gameSessionId;  // if it is set, a join that names another is refused
  int reservedPlayerSessionsCount = 0;
  int battleStageId = 0;
  bool hasServed = false;      // the start of a match was tried since the program started
  bool hasOpened = false;      // players could join the latest one
  bool isDebugServer = false;  // creates visual effects although it is a server

 private:
  struct Environment {
    void Fields(FieldVisitor& f);

    int targetFrameRate = 0;  // below 1: keep the engine's default
  };

  void OnCreate() override;
  void FindCameras();
  void ApplyFrameRate();
  void OnOrientationChanged() const;

  Environment environment;
  std::map<std::type_index, AssetRef<Asset>> servedSettings;
  std::map<std::string, Ref<VirtualCamera>, std::less<>> virtualCameras;
  float targetFrameTime = 0;
  Rect previousSafeArea;
  bool ready = false;
};

}  // namespace Qel
