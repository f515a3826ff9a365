#pragma once

#include "core/game/Character.h"
#include "devtools/viewer/AnimationControls.h"

namespace Qel {

// The developers' scene that shows one character at a time: any gang in any of its parts, in its battle or its home
// form, or an enemy. Dragging turns the model and lifts the camera; pinching and the wheel zoom.
class ModelViewerScene : public Component {
 public:
  enum class MenuType { Actor, Animation, Face, None };

  // A ready-made model that the enemy list offers.
  struct EnemyModel {
    void Fields(FieldVisitor& f);

    std::string typeName;
    std::string modelPath;
  };

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<SceneObject> actorRoot;
  std::vector<EnemyModel> enemyModels;

 private:
  using Form = AnimationControls::Form;

  void OnStart() override;
  void OnDestroy() override;

  void BuildActorMenu(const ToolPanel& menu);
  void BuildFaceMenu(const ToolPanel& menu);
  void OnClickMenu(MenuType clicked);
  void OnChangeCharacterType();
  Game::CharacterId ChosenGang() const;
  Game::Character CreateCharacter() const;

  Task<> ShowActor(Game::Character character, Form form);
  Task<> ShowDeadActor(Game::Character character);
  Task<Ref<Actor>> LoadActor(Game::Character character, Form form);
  void ShowStatistics() const;

  void ControlCameraByDrag(Vec2 drag);
  void RefreshCamera() const;

  ToolPanel screen;
  std::vector<ToolPanel> menus;  // by MenuType
  MenuType curMenu = MenuType::None;
  Ref<Dropdown> playerTypeDropdown;
  std::array<Ref<Dropdown>, Game::PartsKindCount> partDropdowns;  // none for the face
  Ref<Slider> meshQualitySlider;
  Ref<Text> statistics;
  AnimationControls controls;  // it holds the model that is shown
  Ref<Actor> deadActor;
  int buildCount = 0;

  bool isDragOnInterface = false;
  float cameraAngle = 10;
  float actorAngle = 0;
  float cameraDistance = 4;
};

}  // namespace Qel
