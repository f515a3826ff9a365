// What the buttons of the lobby do.

#include "home/account/LinkAccount.h"
#include "home/lobby/BattleMenu.h"
#include "home/lobby/HomeBadgeManager.h"
#include "home/lobby/StateHomeOnline.h"
#include "home/rooms/CustomRoomCreate.h"
#include "home/rooms/CustomRoomManager.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/texts/Texts.h"
#include "online/team/VoiceChatManager.h"
#include "online/user/UserData.h"
#include "proto/enumeration.pb.h"
#include "proto/home.pb.h"
#include "tutorial/TutorialManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"
#include "ui/settings/UIConfig.h"

namespace Qel {
namespace {

// The footer is looked up at the time of the press, and it stays locked until the flow has ended.
void LockFooterWhile(Task<> flow) { WhileBusy(*FindObjectOfType<FooterView>(), std::move(flow)); }

}  // namespace

Task<> StateHomeOnline::OpenConfig() {
  using UIManagerExtension::ShowUntilClosed;
  ConfigScreenContext context{
      .editProfile = [this] { return ShowUntilClosed(UI::Canvas::Modal, HomeUI::PROFILE_DIALOG, this); },
      .transfer = [this] { return ShowUntilClosed(UI::Canvas::Modal, HomeUI::TRANSFER_LOCATION, this); },
      .inquiry = [this] { return ShowUntilClosed(UI::Canvas::Modal, HomeUI::INQUIRY_SCREEN, this); },
      .linkAccount = std::bind_front(&StateHomeOnline::LinkAccount, this)};
  context.canUseVoiceChat = VoiceChatManager::I()->CanUseVoiceChat();
  context.requestLocalNotificationPermission = [] {};  // a desktop asks for none, but the switches count
  // The entry is set only while there is a tutorial manager, since GoTutorialBattle is of use only
  // then.
  if (TutorialManager::I()) context.battleTutorial = std::bind_front(&StateHomeOnline::GoTutorialBattle, this);
  return UIConfig::Show(UI::Canvas::Modal, this, std::move(context));
}

// True means that an account was linked or data was migrated; every other end gives false. The
// config screen calls this through its context.
Task<bool> StateHomeOnline::LinkAccount() {
  const auto link =
      co_await UIManagerExtension::Show<LinkAccountPresenter>(UI::Canvas::Modal, HomeUI::LINK_SAVE_DATA_DIALOG, this);
  if (link.result.isMigrated) {
    co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::LINK_SAVE_DATA_MIGRATED),
                                                 TextOf(TextUICommon::LINK_SAVE_DATA_MIGRATED_OK), UI::Canvas::Modal);
    // After a migration the game restarts instead of refreshing single parts, so the message has
    // to be closed before this.
    co_await Reboot();
    co_return true;
  }
  if (link.result.status != AccountLink::LinkStatus::Succeeded) co_return false;
  // The badges are fetched again in the background; the answer to the caller does not wait for
  // them.
  HomeBadgeManager::I()->GetAndPublish().Ignore();
  co_return true;
}

Task<> StateHomeOnline::OpenBattleMenu() {
  if (co_await IsGangTakenInTeam()) {
    // The press has already switched the footer's toggle, but no menu follows, so it is set back
    // here.
    FooterView::ResetToggleByBackKey();
    co_return;
  }
  const auto menu = co_await UIManagerExtension::Add<BattleMenuPresenter>(UI::Canvas::Modal, HomeUI::BATTLE_MENU, this);
  // The callbacks return at once. The three online matches lock the footer for the length of their
  // flow; the offline room is merely begun.
  BattleMenuHandler handler;
  handler.StartCustomMatch = [this] { LockFooterWhile(StartCustomMatch()); };
  handler.StartRankMatch = [this](auto match) { LockFooterWhile(StartRankMatch(std::move(match))); };
  handler.StartFreeMatch = [this](auto match) { LockFooterWhile(StartFreeMatch(std::move(match))); };
  handler.StartOffline = [this] { Begin(CustomRoomManager::I()->CreateCustomRoom(CustomRoomCreateForm::Offline)); };
  handler.OnOpened = [this] {
    if (!hasGreeted) return;  // the login bonus may be about to cover the menu, and the lesson with it
    if (!UserData::I()->GetCurrentRankMatch()) return;  // the lesson asks for a press on its button
    TutorialManager::PlayUnlessCleared(::enm::TUTORIAL_ID_HOME_BATTLEMENU, TutorialTrigger::BattleMenu);
  };
  menu->SetHandler(std::move(handler));
  co_await RunFooterMenu(menu);
}

// For menus that need no handler. OpenBattleMenu adds its menu itself, to set the callbacks before
// RunFooterMenu runs it.
Task<> StateHomeOnline::OpenFooterMenu(HomeUI id) {
  co_await RunFooterMenu(co_await UIManagerExtension::Add<Presenter>(UI::Canvas::Modal, id, this));
}

// Returns once the menu's Run has ended, not when the player closes the menu. The rest of the
// menu's life is watched by a task of its own, which releases it.
Task<> StateHomeOnline::RunFooterMenu(Ref<Presenter> menu) {
  co_await menu->Run();
  // The menu may have been destroyed during Run, hence the test for null before its view is asked.
  if (!menu || !menu->View()->IsVisible()) FooterView::ResetToggleByBackKey();  // it has not opened
  // The menu is passed as an argument and not captured: the coroutine's frame keeps its own copy
  // of an argument, while captures would die with the lambda at the end of this statement.
  Begin([](Ref<Presenter> open) -> Task<> {
    while (open && open->View()->IsVisible()) co_await NextFrame();
    // The view is hidden before closing has ended, so the release waits for that as well.
    if (open) co_await open->FinishClosing();
    UIManagerExtension::Release(open);
  }(menu));
}

}  // namespace Qel
