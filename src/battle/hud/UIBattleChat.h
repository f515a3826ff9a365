#pragma once

#include <vector>

#include "battle/cockpit/IUIBattle.h"
#include "core/game/Chat.h"
#include "core/game/DisableFlag.h"
#include "engine/scene/SceneObject.h"
#include "ui/framework/manager/BackKeyHandler.h"

namespace Qel {

class Button;
class StateBattle;
class Tweener;
class UIFloatChatBalloon;

// The chat button, and its window of the player's four phrases and two emotions. It also shows the balloons of the
// viewed player; each other player's status shows theirs. Only the playing cockpit has one.
class UIBattleChat final : public Component, public IUIBattle, public IBackKeyHandler {
 public:
  void Fields(FieldVisitor& f) override;
  void Setup(Ref<StateBattle> owner, std::vector<Game::Chat::Data> phrases, std::vector<Game::Chat::Data> emotions);
  void Dispose() override;
  void FrameStep() override;
  void OnPressBackKey() override { OnClickOpenAndClose(); }

  // Hiding also closes the window.
  void SetEnable(bool enable, UI::DisableFlag reason);
  bool IsEnable() const { return root->IsActiveSelf(); }
  bool IsOpen() const { return currentState == State::Open; }

  // Both carry the id of what was chosen.
  Event<int32_t> onClickChatButton;
  Event<int32_t> onClickEmotionButton;

 private:
  // The slots of the window's buttons.
  enum ChatType : size_t { Happy, Positive, Please, Other, Emotion1, Emotion2 };
  enum class State { Close, Open };

  void OnDestroy() override;
  void SetState(State next);
  void OnClickOpenAndClose();
  void OnClickChatButton(size_t buttonIndex);
  // Null for a button that the player has put nothing on.
  const Game::Chat::Data* EntryOf(size_t buttonIndex) const;

  Ref<SceneObject> root;
  Ref<Button> buttonOpenAndClose;
  Ref<SceneObject> imageButtonOpen;
  Ref<SceneObject> imageButtonClose;
  Ref<Tweener> animWindowOpen;  // on the window; it plays in reverse to close it
  std::vector<Ref<Button>> chatButtons;

  Ref<StateBattle> battle;
  std::vector<Game::Chat::Data> dataPage1;  // the phrases
  std::vector<Game::Chat::Data> dataPage3;  // the emotions
  Ref<UIFloatChatBalloon> prevBalloon;
  size_t messageLogNum = 0;  // the next entry of the battle's log
  UI::DisableFlag disableFlag = UI::DisableFlag::None;
  State currentState = State::Close;
};

}  // namespace Qel
