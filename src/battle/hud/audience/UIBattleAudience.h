#pragma once

#include "core/game/DisableFlag.h"
#include "engine/scene/SceneObject.h"
#include "engine/task/Task.h"

namespace Qel {

class Button;
class ParticipantView;
class PlayableDirectorController;
class PlayerShared;
class Text;

// The spectator's panel: who is watched, and the buttons for the next player, the camera and the way out. The
// spectator's cockpit binds the buttons.
class UIBattleAudience final : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  void ChangePlayer(const PlayerShared& player) const;
  // The buttons for the next player show only while there is another one.
  void SetCanChangePlayer(bool canChange) const;
  // The menus show while no reason is left.
  void SetEnable(bool enable, UI::DisableFlag reason);
  // These two cover the picture for a change of the player, and uncover it.
  Task<> FadeOut() { return PlayChange(Direction::Out); }
  Task<> FadeIn() { return PlayChange(Direction::In); }

  Ref<Button> buttonChangeCamera;
  Ref<Text> textCameraMode;
  Ref<Button> buttonChangePlayerLeft;
  Ref<Button> buttonChangePlayerRight;
  Ref<Button> buttonNext;

 private:
  enum class Direction { Out, In };

  Task<> PlayChange(Direction direction);

  Ref<SceneObject> rootUpperMenu;  // who is watched
  Ref<SceneObject> rootLowerMenu;  // the camera and the way out
  Ref<ParticipantView> playerInformationView;
  Ref<PlayableDirectorController> animChangePlayer;

  UI::DisableFlag disableFlagLowerMenu = UI::DisableFlag::None;
};

}  // namespace Qel
