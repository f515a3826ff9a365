/*
 * Drives the title screen, whose buttons lead to a new game, a transfer or customer support.
 * StartNewGame closes the screen itself, TakeOver reports its success to the current
 * StateIntroduction, and OfferContact repeats its dialog until the player closes it. The cause in
 * input picks the notice; Contact changes it and calls ShowAccount again, so the screen follows at
 * once. The codes and the recovery flag are kept in UserManager, where the account creation reads
 * them too.
 */
#include "app/introduction/Activation.h"

#include "app/states/StateIntroduction.h"
#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/account/StoreAccount.h"
#include "home/account/TransferLocation.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/net/ProtocolEx.h"
#include "online/platform/DeviceUtility.h"
#include "online/user/UserManager.h"
#include "proto/home.pb.h"
#include "shell/Version.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<ActivationView, ActivationPresenter> registered;

}  // namespace

void ActivationView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("btnStart", btnStart);
  f("btnTakeOver", btnTakeOver);
  f("btnContact", btnContact);
  f("txtVersion", txtVersion);
  f("txtInquiryCode", txtInquiryCode);
  f("rootNotice", rootNotice);
  f("notices", notices);
}

void ActivationView::ShowCause(IntroductionCause cause) const {
  rootNotice->SetActive(cause != IntroductionCause::NoAccount);
  // The notices follow the enum's order without its first value: UserFileDamaged is 1 and shows
  // notices[0], Recovering is 3 and shows notices[2]. NoAccount is 0, which no i + 1 equals, so
  // all are hidden.
  for (size_t i = 0; i < notices.size(); ++i) notices[i]->SetActive(i + 1 == static_cast<size_t>(cause));
}

void ActivationPresenter::Setup() {
  view->btnStart->onClick.Add(this, [this] { WhileBusy(*view, StartNewGame()); });
  view->btnTakeOver->onClick.Add(this, [this] { WhileBusy(*view, TakeOver()); });
  view->btnContact->onClick.Add(this, [this] { WhileBusy(*view, OfferContact()); });
}

Task<> ActivationPresenter::Prepare() {
  view->txtVersion->SetText(fmt::format("Ver. {}", AppVersion()));
  ShowAccount();
  return {};
}

void ActivationPresenter::ShowAccount() const {
  view->ShowCause(input);
  const std::string& code = UserManager::I()->InquiryCode();
  view->txtInquiryCode->SetText(code);
  // Hides the text's parent and not just the text, so that whatever stands around the code goes
  // with it.
  view->txtInquiryCode->object->Parent()->SetActive(!code.empty());
}

void ActivationPresenter::OnPressBackKey() { UIManager::I()->ConfirmExitApplication().Ignore(); }

Task<> ActivationPresenter::StartNewGame() {
  // A new game would give up the running recovery, so only then must the player confirm it.
  if (UserManager::I()->isRecoveringAccount) {
    const bool givesUp = co_await DialogHelper::ShowConfirmDialog(
        TextOf(TextUICommon::ACCOUNT_RECOVERY_FORCE_START_NEW_GAME_CONFIRM),
        TextOf(TextUICommon::ACCOUNT_RECOVERY_FORCE_START_NEW_GAME_CONFIRM_OK),
        TextOf(TextUICommon::ACCOUNT_RECOVERY_FORCE_START_NEW_GAME_CONFIRM_CANCEL), UI::Canvas::Modal);
    if (!givesUp) co_return;
  }
  CloseWith();
}

Task<> ActivationPresenter::TakeOver() {
  const auto transferred = co_await UIManagerExtension::Show<TransferLocationPresenter>(
      UI::Canvas::Modal, HomeUI::TRANSFER_LOCATION, view->owner, TransferMode::InputCode);
  if (!transferred.result) co_return;
  // The state may have changed while the transfer screen was open; if it is no StateIntroduction,
  // nothing is reported.
  if (const auto state = GameManager::I()->currentGameState.As<StateIntroduction>()) state->TakeOverSucceeded();
}

Task<> ActivationPresenter::OfferContact() {
  // Contacting support and reading the terms both come back to this dialog, even after a failed
  // request; only Close leaves it.
  for (;;) {
    const SimpleDialogResult choice = co_await DialogHelper::ShowDialogExt1(
        TextOf(TextUICommon::ACCOUNT_RECOVERY_CONFIRM), TextOf(TextUICommon::ACCOUNT_RECOVERY_CONFIRM_OK),
        TextOf(TextUICommon::ACCOUNT_RECOVERY_CONFIRM_EULA), UI::Canvas::Modal);
    if (choice == SimpleDialogResult::Close) co_return;
    if (choice == SimpleDialogResult::OK) {
      co_await Contact();
    } else {
      co_await StaticLinkCatalog::I()->Open(IdStaticLink::UrlTermsOfService, /*load=*/true);
    }
  }
}

Task<> ActivationPresenter::Contact() {
  ::Home::ContactAccountRecovery::Req request;
  *request.mutable_deviceinfo() = DeviceUtility::GetDeviceInfo();
  request.set_deviceid(DeviceUtility::GetDeviceId());
  request.set_usercode(UserManager::I()->UserCode());
  request.set_apptype(ProtocolEx::GetAppType());
  const auto response = co_await HomeRequest::I()->Send<::Home::ContactAccountRecovery>(std::move(request));
  if (response.Failed()) co_return;

  const auto& account = response.Body();
  // Nothing below happens before the new code is on the disk, so the screen can't announce a
  // recovery whose account is not stored.
  co_await StoreAccount(account.usercode(), account.userid());
  UserManager::I()->SetInquiryCode(account.inquirycode());
  UserManager::I()->isRecoveringAccount = true;  // a new game would cancel the recovery that support is working on
  // ShowAccount takes the cause from input, so this must be set before the call.
  input = IntroductionCause::Recovering;
  ShowAccount();
  co_await StaticLinkCatalog::I()->Open(IdStaticLink::UrlContactDataRecovery, /*load=*/true, {{account.inquirycode()}});
}

}  // namespace Qel
