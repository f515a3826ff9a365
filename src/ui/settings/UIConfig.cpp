/*
 * Runs the settings screen as one task, from loading to removal. Show loads the common texts,
 * registers the screen for its owner, passes it the context and waits for Run. Run fills and binds
 * the controls, opens the screen and waits for a request to close. The close button, the back key
 * and CloseFor all make that request through OnPressBackKey.
 */
#include "ui/settings/UIConfig.h"

#include "engine/base/Finally.h"
#include "engine/fields/Fields.h"
#include "engine/task/Awaiters.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Sprite.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "shell/settings/AccountManager.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/widgets/PageGroup.h"

namespace Qel {
namespace {

const Registered<UIConfig> registered;

constexpr const char* TemplatePath = "UI/Common/UIConfig";

}  // namespace

Task<> UIConfig::Show(UI::Canvas canvas, UIOwner owner, ConfigScreenContext context) {
  if (!ParamTextCatalog::I()->IsLoaded(TextType::TextUICommon)) {
    co_await Try(ParamTextCatalog::I()->Load(TextType::TextUICommon, /*useCache=*/false));
  }
  // Checked after the wait above, during which another call may have opened the screen for this
  // owner.
  if (UIManager::I()->Contains(TemplatePath, owner)) co_return;
  const Ref<UIConfig> screen = co_await UIManager::I()->Register<UIConfig>(canvas, TemplatePath, owner);
  // Runs however Show ends, also by an exception. By then the manager or the owner may be gone, so
  // both are tested.
  const Finally release([owner] {
    if (UIManager::I() && owner) UIManager::I()->Unregister(TemplatePath, owner);
  });
  screen->canvas = canvas;
  screen->context = std::move(context);
  co_await screen->Run().EndWith(screen.Get());
}

void UIConfig::CloseFor(UIOwner owner) {
  if (const Ref<UIConfig> screen = UIManager::I()->Find<UIConfig>(TemplatePath, owner)) screen->OnPressBackKey();
}

void UIConfig::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("buttonClose", buttonClose);
  f("pageGroupGraphicLevel", pageGroupGraphicLevel);
  f("pageGroupResolutionLevel", pageGroupResolutionLevel);
  f("textVersion", textVersion);
  f("textAccountName", textAccountName);
  f("inputName", inputName);
  f("imageLinkAccount", imageLinkAccount);
  f("spriteGooglePlayGame", spriteGooglePlayGame);
  f("spriteSignInWithApple", spriteSignInWithApple);
  f("spriteFacebook", spriteFacebook);
}

Task<> UIConfig::Run() {
  // The groups and controls are set up before Open, so the screen is complete when it appears.
  ShowGroups();
  BindControls();
  BindButtons();
  buttonClose->onClick.Add(this, &UIConfig::OnPressBackKey);
  UIManager::I()->RegisterBackKeyHandler(this);
  co_await Open();
  while (!isCloseRequested) co_await NextFrame();
  // Saves before the closing is waited for. OnDisable saves as well, for a screen that goes
  // without getting here.
  AccountManager::I()->Save();
  co_await Close();
}

// The screen may also be destroyed with its owner, as when the player leaves the battle from it.
void UIConfig::OnDisable() {
  if (UIManager::I()) UIManager::I()->UnregisterBackKeyHandler(this);
  if (AccountManager::I()) AccountManager::I()->Save();
}

void UIConfig::ShowGroups() const {
  // In a practice battle the account, the others and the notifications are hidden, but the help
  // shows. Another battle hides the help too. Voice chat depends on its own flag alone.
  for (const char* name : {"GroupAccount", "GroupOthers"}) Part(name).SetActive(!context.isBattleMode);
  Part("GroupNotification").SetActive(!context.isBattleMode && context.requestLocalNotificationPermission);
  Part("GroupHelp").SetActive(!context.isBattleMode || context.isPracticeBattle);
  Part("GroupVoiceChat").SetActive(context.canUseVoiceChat);
}

// The template must have a child of this name at some depth, because the result is dereferenced
// without a test.
SceneObject& UIConfig::Part(std::string_view name) const { return *object->FindDeepChild(name); }

}  // namespace Qel
