/*
 * Runs the introduction as one chain of awaited steps: master data, title, account, exit. Each
 * step starts when the one before has completed, so an exception in one keeps the later ones from
 * running. The answer to the link dialog decides whether a new registration is waited for, and it
 * also supplies the flag that Exit hands to the login.
 */
#include "app/states/StateIntroduction.h"

#include "app/introduction/AccountCreate.h"
#include "app/introduction/Activation.h"
#include "app/introduction/WelcomeGuide.h"
#include "app/states/StateLogin.h"
#include "audio/SoundManager.h"
#include "engine/input/Input.h"
#include "home/account/LinkAccount.h"
#include "online/masterdata/MasterDataHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/system/UITransitionFade.h"

namespace Qel {

using UIManagerExtension::Register;
using UIManagerExtension::Show;

void StateIntroduction::OnStart() { Begin(Run()); }

Task<> StateIntroduction::Run() {
  Input::I()->multiTouchEnabled = false;
  LoadEmptyScene();
  co_await MasterDataHelper::I()->LoadOnStartIntroduction();
  co_await ShowTitle();
  const bool needLinkAccountAfterLogin = co_await ObtainAccount();
  co_await Exit(needLinkAccountAfterLogin);
}

Task<> StateIntroduction::ShowTitle() {
  co_await UIManager::I()->AddAsync(UI::Canvas::Home, HomeUIExt::Path(HomeUI::INTRODUCTION_BG), this);
  const auto title = co_await Register<ActivationPresenter>(UI::Canvas::Home, HomeUI::TITLE, this);
  SoundManager::I()->PlayBgm("Sound/BGM/Home/home_1file_loop");
  // The background and the title have been added by now, so the fade doesn't uncover an empty
  // scene.
  UIManager::I()->uiTransitionFade->End();
  const auto answer = co_await title->SetParameter(regulation.cause).Run();
  if (!answer.succeeded) throw std::runtime_error("the title can't be shown");
}

// Returns whether the account still has to be linked.
Task<bool> StateIntroduction::ObtainAccount() {
  const auto creation = co_await Register<AccountCreatePresenter>(UI::Canvas::Modal, HomeUI::ACCOUNT_CREATE, this);
  co_await creation->Run();
  const auto link = co_await Show<LinkAccountPresenter>(UI::Canvas::Modal, HomeUI::LINK_SAVE_DATA_DIALOG, this);
  // A migrated account takes the place of a new one: the registration's view is closed without
  // waiting for a result, and the welcome guide is skipped.
  if (link.result.isMigrated) {
    co_await creation->CloseView();
  } else {
    co_await creation->WaitForRegistered();
    co_await Show<WelcomeGuidePresenter>(UI::Canvas::Home, HomeUI::TUTORIAL_SIGN_UP, this);
  }
  co_return link.result.status == AccountLink::LinkStatus::NeedToStoreCode;
}

// Also begun by TakeOverSucceeded, with false. The fade is awaited first, so that the change of
// state happens behind the cover.
Task<> StateIntroduction::Exit(bool needLinkAccountAfterLogin) {
  co_await UIManager::I()->uiTransitionFade->BeginAsync({});
  FadeOutMusic();
  SwitchTo<StateLogin>({.fromIntroduction = true, .needLinkAccountAfterLogin = needLinkAccountAfterLogin});
}

}  // namespace Qel
