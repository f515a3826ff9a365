/*
 * Runs the chat window and pops up the viewed player's messages as balloons. Setup fills the
 * buttons and hooks up the clicks; a click on an entry closes the window and sends the entry's id
 * out through an event. SetState is where the window's pictures, animation and back key handling
 * change together, so open and close through it. FrameStep separately reads the battle's message
 * log, with messageLogNum as its place in it.
 */
#include "battle/hud/UIBattleChat.h"

#include "audio/SoundManager.h"
#include "battle/cockpit/Cockpit.h"
#include "battle/hud/HudParts.h"
#include "battle/hud/floats/UIFloatPopups.h"
#include "battle/player/PlayerShared.h"
#include "battle/session/StateBattle.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/tween/Tweener.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/Captions.h"

namespace Qel {
namespace {

const Registered<UIBattleChat> registered;

}  // namespace

void UIBattleChat::Fields(FieldVisitor& f) {
  f("root", root);
  f("buttonOpenAndClose", buttonOpenAndClose);
  f("imageButtonOpen", imageButtonOpen);
  f("imageButtonClose", imageButtonClose);
  f("animWindowOpen", animWindowOpen);
  f("chatButtons", chatButtons);
}

void UIBattleChat::Setup(Ref<StateBattle> owner, std::vector<Game::Chat::Data> phrases,
                         std::vector<Game::Chat::Data> emotions) {
  battle = owner;
  dataPage1 = std::move(phrases);
  dataPage3 = std::move(emotions);
  // Starts at the end of the log, so that messages from before the setup raise no balloons.
  messageLogNum = battle->messageLogs.size();

  buttonOpenAndClose->onClick.Add(this, &UIBattleChat::OnClickOpenAndClose);
  // The window has to stay active while it plays in reverse, so it is hidden when the animation
  // ends, not when the closing starts.
  animWindowOpen->onFinished.Add(this, [this] { animWindowOpen->object->SetActive(IsOpen()); });
  for (size_t index = 0; index < chatButtons.size(); ++index) {
    const Game::Chat::Data* entry = EntryOf(index);
    CaptionOf(*chatButtons[index]).SetText(entry ? entry->text : "-");
    chatButtons[index]->onClick.Add(this, [this, index] { OnClickChatButton(index); });
  }
}

void UIBattleChat::Dispose() {
  SetEnable(false, UI::DisableFlag::Cockpit);
  battle = nullptr;
  if (prevBalloon) Destroy(prevBalloon->object);
}

void UIBattleChat::OnDestroy() {
  if (UIManager::I()) UIManager::I()->UnregisterBackKeyHandler(this);
}

void UIBattleChat::FrameStep() {
  if (!battle || !battle->cockpit || messageLogNum >= battle->messageLogs.size()) return;
  // One entry is taken per frame. It is used up even if the checks below reject it, so another
  // player's message does not hold up the log.
  const StateBattle::MessageLog& entry = battle->messageLogs[messageLogNum++];
  const Cockpit& viewer = *battle->cockpit;
  if (!viewer.uiFloatRoot || !viewer.targetPlayer || entry.objectId != viewer.targetPlayer->GetObjectId()) return;
  if (prevBalloon) Destroy(prevBalloon->object);
  prevBalloon = UIFloatChatBalloon::Spawn(*viewer.uiFloatRoot, this, *viewer.targetPlayer, entry.message);
}

void UIBattleChat::SetEnable(bool enable, UI::DisableFlag reason) {
  const bool isShown = Allow(disableFlag, enable, reason);
  if (!isShown) {
    SetState(State::Close);
    // Closing activates the window to play its animation, so this has to come after SetState to
    // hide it at once.
    animWindowOpen->object->SetActive(false);
  }
  root->SetActive(isShown);
}

void UIBattleChat::SetState(State next) {
  // Asking for the current state changes nothing, so the back key handler is registered once per
  // opening.
  if (std::exchange(currentState, next) == next) return;
  const bool open = IsOpen();
  imageButtonOpen->SetActive(!open);
  imageButtonClose->SetActive(open);
  animWindowOpen->object->SetActive(true);
  animWindowOpen->PlayFromBeginning(open);
  if (!UIManager::I()) return;
  open ? UIManager::I()->RegisterBackKeyHandler(this) : UIManager::I()->UnregisterBackKeyHandler(this);
}

void UIBattleChat::OnClickOpenAndClose() {
  SetState(IsOpen() ? State::Close : State::Open);
  SoundManager::I()->PlaySe(IsOpen() ? "Sound/SE/Battle/se_battle_chat_window_open"
                                     : "Sound/SE/Battle/se_battle_chat_windowclose");
}

void UIBattleChat::OnClickChatButton(size_t buttonIndex) {
  // The state is Close as soon as closing starts, while the buttons may still be visible. This
  // keeps a second tap from sending another message.
  if (!IsOpen()) return;
  SetState(State::Close);
  SoundManager::I()->PlaySe("Sound/SE/Battle/se_battle_chat_window_button");
  if (const Game::Chat::Data* entry = EntryOf(buttonIndex)) {
    (buttonIndex < Emotion1 ? onClickChatButton : onClickEmotionButton)(entry->id);
  }
}

// The first four buttons index the phrases and the rest the emotions: button 5 gives 5 - 4 = 1,
// the second emotion. An index past the end of its list gives null, which Setup shows as a dash
// and a click ignores.
const Game::Chat::Data* UIBattleChat::EntryOf(size_t buttonIndex) const {
  const bool isPhrase = buttonIndex < Emotion1;
  const std::vector<Game::Chat::Data>& entries = isPhrase ? dataPage1 : dataPage3;
  const size_t index = isPhrase ? buttonIndex : buttonIndex - Emotion1;
  return index < entries.size() ? &entries[index] : nullptr;
}

}  // namespace Qel
