#pragma once

#include <functional>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "proto/Forward.h"
#include "ui/framework/manager/BackKeyHandler.h"
#include "ui/framework/screens/BaseView.h"

namespace Qel {

class Button;
class InputField;
class PageGroup;
class Slider;
class Sprite;
class SpriteImage;
class Text;
class Toggle;
struct Config;

// Where the settings screen is opened, and what its owner lets its buttons do. A button without an action is hidden.
struct ConfigScreenContext {
  using Action = std::function<Task<>()>;

  bool isBattleMode = false;
  bool isPracticeBattle = false;  // the tutorial or the trial, which offer the help too
  bool canUseVoiceChat = false;

  Action exitBattle;
  Action editProfile;
  Action transfer;
  Action inquiry;
  Action battleTutorial;
  std::function<Task<bool>()> linkAccount;                   // returns whether the account is linked now
  std::function<void()> requestLocalNotificationPermission;  // without it, the notification switches are hidden
};

// The settings screen, of the home and of the battle. Each control writes its setting and tells the listeners at once;
// closing the screen stores the settings.
class UIConfig final : public BaseView, public IBackKeyHandler {
 public:
  // Opens the screen in the owner's name, and ends when it has closed again. Does nothing while it is open.
  static Task<> Show(UI::Canvas canvas, UIOwner owner, ConfigScreenContext context);
  // Closes the screen that this owner has opened, if there is one.
  static void CloseFor(UIOwner owner);

  void Fields(FieldVisitor& f) override;
  void OnPressBackKey() override { isCloseRequested = true; }

 private:
  Task<> Run();
  void OnDisable() override;
  void ShowGroups() const;

  // UIConfigControls.cpp
  void BindControls();
  // Switches on what the account has switched off. Returns false if the server couldn't be told.
  Task<bool> ResetAccountSwitches();
  void ApplyValueWithoutNotify(Config config) const;
  void ShowAttackWarning() const;

  // UIConfigActions.cpp
  void BindButtons();
  void Bind(std::string_view buttonName, ConfigScreenContext::Action action);
  Task<> ShowVersionAndName();
  void ShowName() const;
  // Shows what is written in the field. A character that the game may lack, such as an emoji, becomes two asterisks.
  void EchoName(const std::string& name);
  Task<> ResetConfig();
  Task<> ClearCache();
  Task<> SetupLinkAccountButton();
  Task<> LinkAccount();
  Task<> UnlinkAccount();
  void UpdateLinkAccountButton(::enm::ThirdPartyType service);

  // The template's object of this name. Rows, groups and buttons are found by their names.
  SceneObject& Part(std::string_view name) const;

  Ref<Button> buttonClose;
  Ref<PageGroup> pageGroupGraphicLevel;
  Ref<PageGroup> pageGroupResolutionLevel;
  Ref<Text> textVersion;
  Ref<Text> textAccountName;
  Ref<InputField> inputName;
  Ref<SpriteImage> imageLinkAccount;
  AssetRef<Sprite> spriteGooglePlayGame;
  AssetRef<Sprite> spriteSignInWithApple;
  AssetRef<Sprite> spriteFacebook;

  ConfigScreenContext context;
  bool isCloseRequested = false;
  ::enm::ThirdPartyType linkedService{};
};

}  // namespace Qel
