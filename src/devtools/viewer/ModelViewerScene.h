#pragma once

#include "core/game/Character.h"
#include "devtools/viewer/AnimationControls.h"

namespace Qel {

// The developers' scene that shows one character at a time: any gang in any of its parts, in its battle or its home
// form, or an enemy. Dragging turns the model and lifts the camera; pinching and the wheel zoom.
class ModelViewerScene : public Component {
 public:
  enum class MenuType { Actor, Animation, Effect, System, None };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<SceneObject> actorRoot;

 private:
  using Form = AnimationControls::Form;

  void OnStart() override;
  void OnDestroy() override;

  void BuildActorMenu(const ToolPanel& menu);
  void BuildEnemyPanel(const ToolPanel& panel);
  void BuildEffectMenu(const ToolPanel& menu);
  void RefreshMenuContent() const;
  void OnClickMenu(MenuType clicked);
  void OnChangeCharacterType();
  Game::CharacterId ChosenGang() const;
  Game::Character CreateCharacter() const;

  // Removes the model that is shown. Returns the number of the new build.
  int BeginBuild(Form form);
  Task<> LoadPlayerActor(Game::Character character, Form form);
  Task<> LoadEnemyActor(int enemyId);
  Task<> LoadDeadPlayerActor(Game::Character character);
  // Finishes when the model is combined. Returns null if there is no template.
  Task<Ref<SceneObject>> LoadModel(Game::Character character, Form form);
  // Destroys the model instead if a newer build has started.
  void ShowModel(Ref<SceneObject> next, Form form, int build);
  void ShowStatistics() const;

  void ControlCameraByDrag(Vec2 drag);
  void ControlCameraByZoom(float zoom);
  void RefreshCamera() const;

  ToolPanel screen;
  std::vector<Ref<Button>> tabs;  // these two are indexed by MenuType
  std::vector<ToolPanel> menus;
  MenuType curMenu = MenuType::None;
  Ref<Dropdown> playerTypeDropdown;
  std::array<Ref<Dropdown>, Game::PartsKindCount> partDropdowns;  // none for the face
  Ref<Slider> meshQualitySlider;
  Ref<Text> statistics;
  AnimationControls controls;
  Ref<SceneObject> model;  // a drone has no Actor
  Ref<SceneObject> deadModel;
  int buildCount = 0;

  bool isDragOnInterface = false;
  float cameraAngle = 25;
  float actorAngle = 0;
  float cameraDistance = 4;
};

}  // namespace Qel
