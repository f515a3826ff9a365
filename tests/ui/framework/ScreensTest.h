/*
 * Boots the interface's managers and cameras for a test and gives it short ways to play input,
 * wait for screens and look at canvases. The constructor runs frames until no game state is left
 * and the UI manager is ready, so a test body starts with `manager` set. The base class is a
 * parameter, so the same set-up can stand on another fixture than EngineTest.
 */
#pragma once

#include "engine/app/Screen.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/input/InputScript.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Search.h"
#include "engine/ui/canvas/Canvas.h"
#include "render/cameras/UICameraEffect.h"
#include "shell/GameState.h"
#include "tests/support/EngineTest.h"
#include "ui/framework/manager/BlurHelper.h"
#include "ui/framework/manager/IHomeState.h"
#include "ui/framework/manager/UIManagerExtension.h"

namespace Qel {

// The first scene's cameras and the interface's managers, booted and uncovered, without a state.
inline constexpr std::string_view ScreensScene = R"({"children": [
  {"template": "@System/UICamera.prefab", "name": "UICamera", "components": {
    "Volume": {"profile": {"BlurVolume": {}}},
    "UICameraEffect": {"camera": "UICamera", "postProcessVolume": "UICamera"}}},
  {"template": "@System/UICamera.prefab", "name": "UICameraModal", "position": [1000, 0, 0],
   "components": {"Camera": {"order": 20}}},
  {"template": "@System/Managers/GameManager.prefab", "components": {"StateEditUI": {}}},
  {"template": "@System/Managers/ResourceManager.prefab"},
  {"template": "@System/Managers/UIManager.prefab"},
]})";

struct StateAtHome : GameState, IHomeState {
  using GameState::SwitchToNone;
};

template <class Base = EngineTest>
class WithScreens : public Base {
 protected:
  using enum UI::Canvas;

  WithScreens() {
    // The shape is set before the scene is loaded, so everything in it is first laid out at 540 by
    // 1080.
    Screen::I()->Reshape({540, 1080}, {0, 0, 540, 1080});
    Scenes::I()->Load(*this->ParseTemplate(ScreensScene), SceneMode::Additive);
    this->RunUntil([] { return !GameManager::I()->currentGameState && UIManager::I()->IsReady(); });
    manager = UIManager::I();
  }

  void Play(std::string script) { this->Await(InputScript::Play("patience 5; " + script)); }
  static float Blur() { return BlurHelper::Effect()->blurEffect.Strength(); }
  // Only a direct child of the canvas counts; an object nested deeper gives false.
  bool LiesOn(Ref<SceneObject> object, UI::Canvas canvas) const {
    return object->Parent() == manager->GetCanvas(canvas)->object;
  }
  // The `count` screens of this kind, once they are all there and have started to open.
  template <class P>
  std::vector<Ref<P>> Shown(size_t count = 1) {
    this->RunUntil([count] {
      const auto all = FindObjectsOfType<P>();
      // The size is compared first, so back() is read only once `count` screens exist; `count`
      // must be at least 1.
      return all.size() == count && all.back()->View()->IsVisible();
    });
    return FindObjectsOfType<P>();
  }

  Ref<UIManager> manager;
};

using ScreensTest = WithScreens<>;

}  // namespace Qel
