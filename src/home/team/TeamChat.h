#pragma once

#include <vector>

#include "engine/object/Asset.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/screens/Presenter.h"

namespace Qel {

class Button;
class InputField;
class Sprite;
class SpriteImage;
class TeamChatLogListView;
class Tweener;

// A panel that slides up over the chat's bar. The back key closes it.
class TeamChatPanel final : public Component, public IBackKeyHandler {
 public:
  void SetOpen(bool open);
  bool IsOpen() const { return isOpen; }
  void OnPressBackKey() override { SetOpen(false); }

 private:
  void OnCreate() override;
  void OnDisable() override;

  bool isOpen = false;
};

class TeamChatView final : public BaseView {
 public:
  void Fields(FieldVisitor& f) override;
  // Opens one panel, or closes it if it is open. The other closes.
  void Toggle(const Ref<TeamChatPanel>& panel) const;
  void ShowVoice(bool isOn) const;

  Ref<TeamChatPanel> chatLogPanel;
  Ref<TeamChatPanel> battleChatPanel;
  Ref<TeamChatLogListView> log;
  std::vector<Ref<Button>> shortcutButtons;  // by the slot of the player's battle chat

  Ref<Button> logButton;
  Ref<Button> battleChatButton;
  Ref<Button> voiceChatButton;
  Ref<Button> sendChatButton;
  Ref<InputField> chatInputField;

 private:
  Ref<SpriteImage> voiceImage;
  AssetRef<Sprite> iconVoiceOnSprite;
  AssetRef<Sprite> iconVoiceOffSprite;
};

// The bar above the lobby's footer with which the members of a home team talk: by text, and with the phrases and emotes
// that the player has chosen for battles. It is there as long as the team's lobby shows it.
class TeamChatPresenter final : public UnitPresenter<TeamChatView> {
 private:
  LoadSet RequiredMasterData() const override;
  void Setup() override;
  Task<> Prepare() override;
  bool IsSupportBackKey() const override { return false; }

  Task<> Send();
  static std::optional<::common::BattleChat> ShortcutOf(int slot);
  static void SayShortcut(int slot);
  void ShowShortcuts() const;
  void ShowLog() const;
  void AddToLog(const ::common::TeamChat& chat) const;
  void ShowVoice() const;

  bool isSending = false;
};

}  // namespace Qel
