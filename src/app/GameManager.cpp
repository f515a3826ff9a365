/*
 * Holds the current game state and the frame rate, and tells the game when the screen's safe area
 * changes. On creation it sets the rate, finds or enters the first state, and marks the active
 * roots to outlive scene loads. After that, FrameStep only compares safe areas.
 */
#include "app/GameManager.h"

#include "app/states/StateBoot.h"
#include "core/ISafeAreaEventHandler.h"
#include "core/game/Broadcast.h"
#include "engine/app/Application.h"
#include "engine/app/Screen.h"
#include "engine/fields/Fields.h"
#include "engine/scene/Scene.h"

namespace Qel {
namespace {

const Registered<GameManager> registered;

void KeepActiveRootsAcrossLoads() {
  for (const Ref<Scene>& scene : Scenes::I()->All()) {
    for (const Ref<SceneObject>& root : scene->Roots()) {
      // Inactive roots are not kept, so they go with their scene.
      if (root->IsActive()) Scenes::I()->KeepAcrossLoads(*root);
    }
  }
}

}  // namespace

bool GameManager::IsServer() { return Application::I()->isServer; }

void GameManager::Environment::Fields(FieldVisitor& f) { f("targetFrameRate", targetFrameRate); }

void GameManager::Fields(FieldVisitor& f) {
  f("environment", environment);
  f("battleStageId", battleStageId);
  f("isDebugServer", isDebugServer);
}

void GameManager::OnCreate() {
  if (IsDoomed()) return;  // a second one
  ApplyFrameRate();
  currentGameState = object->Get<GameState>();  // a developer's scene brings its own first state
  if (!currentGameState) Enter<StateBoot>();
  KeepActiveRootsAcrossLoads();
}

void GameManager::ApplyFrameRate() {
  // A reference, so a positive setting changes the application's own rate, while 0 or less leaves
  // it alone. A rate of 60 gives a frame time of about 0.0167 seconds.
  int& rate = Application::I()->targetFrameRate;
  if (environment.targetFrameRate > 0) rate = environment.targetFrameRate;
  targetFrameTime = 1.0f / static_cast<float>(rate);
}

void GameManager::FrameStep() {
  const Rect safeArea = Screen::I()->SafeArea();
  // Until ready, the previous area is not updated either, so a change in that time is still
  // broadcast later.
  if (!ready || safeArea == previousSafeArea) return;
  previousSafeArea = safeArea;
  Game::Event::Broadcast<ISafeAreaEventHandler>(safeArea, &ISafeAreaEventHandler::OnSafeAreaChanged);
}

}  // namespace Qel
