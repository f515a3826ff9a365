// What the buttons of the lobby do.

#include "engine/input/Clipboard.h"
#include "home/lobby/BattleMenu.h"
#include "home/lobby/StateHomeOnline.h"
#include "online/masterdata/MasterDataHelper.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/platform/PlatformServiceManager.h"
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

// Never takes the link away from another account of the same person.
Task<bool> LinkAccount() {
  const Ref<IAccountLinkLogic> link = PlatformServiceManager::I()->AccountLink();
  if (co_await link->Authenticate()) {
    const std::optional<AccountInfo> other = co_await link->GetLinkedAccountInfo();
    if (!other && co_await link->LinkAccount()) co_return true;
  }
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::LINK_SAVE_DATA_FAILED_CONTENT1), UI::Canvas::Modal);
  co_return false;
}

Task<> IssueTransferCode() {
  ::Home::IssueTransferCode::Req request;
  request.set_disablelocationcheck(true);  // a desktop has no location
  const auto response =
      co_await HomeRequest::I()->Send<::Home::IssueTransferCode>(HomeRequestOption::Cancellation(), std::move(request));
  if (response.Failed()) co_return;
  const std::string& code = response.Body().transfercode();
  const bool copies = co_await DialogHelper::ShowConfirmDialog(
      TextOf(TextUICommon::TRANSFER_CODE_ISSUED, code), TextOf(TextUICommon::TRANSFER_CODE_COPY),
      TextOf(TextUICommon::TX_HOME_COMMON_CLOSE), UI::Canvas::Modal);
  if (copies) Clipboard::Set(code);
}

void LockFooterWhile(Task<> flow) { WhileBusy(*FindObjectOfType<FooterView>(), std::move(flow)); }

}  // namespace

Task<> StateHomeOnline::OpenConfig() {
  ConfigScreenContext context{.transfer = &IssueTransferCode, .linkAccount = &LinkAccount};
  context.canUseVoiceChat = VoiceChatManager::I()->CanUseVoiceChat();
  context.inquiry = [this] {
    return UIManagerExtension::ShowUntilClosed(UI::Canvas::Modal, HomeUI::INQUIRY_SCREEN, this);
  };
  context.requestLocalNotificationPermission = [] {};  // a desktop asks for none, but the switches count
  if (TutorialManager::I()) {
    context.battleTutorial = [this] {
      UIConfig::CloseFor(this);
      GoTutorialBattle();
      return Task<>();
    };
  }
  return UIConfig::Show(UI::Canvas::Modal, this, std::move(context));
}

Task<> StateHomeOnline::OpenBattleMenu() {
  if (co_await IsGangTakenInTeam()) {
    FooterView::ResetToggleByBackKey();
    co_return;
  }
  const auto menu = co_await UIManagerExtension::Add<BattleMenuPresenter>(UI::Canvas::Modal, HomeUI::BATTLE_MENU, this);
  BattleMenuHandler handler;
  handler.StartRankMatch = [this](auto match) { LockFooterWhile(StartRankMatch(std::move(match))); };
  handler.StartFreeMatch = [this](auto match) { LockFooterWhile(StartFreeMatch(std::move(match))); };
  handler.StartOffline = [this] { Begin(ChooseOfflineBattle()); };
  handler.OnOpened = [] {
    TutorialManager::PlayUnlessCleared(::enm::TUTORIAL_ID_HOME_BATTLEMENU, TutorialTrigger::BattleMenu);
  };
  menu->SetHandler(std::move(handler));
  co_await RunFooterMenu(menu);
}

Task<> StateHomeOnline::OpenFooterMenu(HomeUI id) {
  co_await RunFooterMenu(co_await UIManagerExtension::Add<Presenter>(UI::Canvas::Modal, id, this));
}

Task<> StateHomeOnline::RunFooterMenu(Ref<Presenter> menu) {
  co_await menu->Run();
  if (!menu || !menu->View()->IsVisible()) FooterView::ResetToggleByBackKey();  // it has not opened
  Begin([](Ref<Presenter> open) -> Task<> {
    while (open && open->View()->IsVisible()) co_await NextFrame();
    if (open) co_await open->FinishClosing();
    UIManagerExtension::Release(open);
  }(menu));
}

}  // namespace Qel
