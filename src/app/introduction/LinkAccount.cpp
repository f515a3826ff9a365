/*
 * Links the player to a platform account and closes the screen with the outcome. DoLinkAccount
 * signs in and asks for an account that is already linked; if there is one, ChooseAccount lets the
 * player migrate to it or go on without it. Success, failure and a code still to be stored pass
 * through Tell, which shows the matching dialog before the result goes back to PressLinkButton. A
 * failure leaves the screen open, so the button can be pressed again.
 */
#include "app/introduction/LinkAccount.h"

#include "engine/fields/Fields.h"
#include "engine/text/RichText.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ServerDateTime.h"
#include "online/platform/IAccountLinkLogic.h"
#include "online/platform/PlatformServiceManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<LinkAccountView, LinkAccountPresenter> registered;

using AccountLink::Result;
using enum AccountLink::LinkStatus;

// Returns its argument once the dialog has ended, so that a caller can report and return in one
// statement.
Task<Result> Tell(Result result) {
  if (result.status == Failed) {
    co_await AccountLink::TellFailure(UI::Canvas::Modal);
  } else {
    const std::string& text = result.status == NeedToStoreCode ? TextOf(TextUICommon::LINK_SAVE_DATA_AFTER_REGISTRATION)
                                                               : TextOf(TextPlatform::LINK_SAVE_DATA_SUCCEEDED);
    co_await DialogHelper::ShowInformationDialog(text, UI::Canvas::Modal);
  }
  co_return result;
}

Task<Result> ChooseAccount(Ref<IAccountLinkLogic> logic, AccountInfo linked) {
  const SimpleDialogResult choice = co_await DialogHelper::ShowDialogExt1(
      TextOf(TextUICommon::LINK_SAVE_DATA_FOUND, RichText::Escape(linked.playerName),
             ServerDateTime::FromUnixTimeToDateString(linked.lastActiveDate)),
      TextOf(TextUICommon::TRANSFER_CONFIRM_OK), TextOf(TextUICommon::ACCOUNT_RECOVERY_FORCE_START_NEW_GAME_CONFIRM_OK),
      UI::Canvas::Modal);
  // Closing the dialog decides nothing, so the default result goes back without a message.
  if (choice == SimpleDialogResult::Close) co_return Result{};
  // Cancel stands for a new game in place of the found account, and ends like a sign-in that found
  // none.
  if (choice == SimpleDialogResult::Cancel) co_return co_await Tell({NeedToStoreCode});
  const bool migrated = co_await logic->MigrateAccount();
  co_return co_await Tell({migrated ? Succeeded : Failed, migrated});
}

Task<Result> DoLinkAccount() {
  const Ref<IAccountLinkLogic> logic = PlatformServiceManager::I()->AccountLink();
  const bool signedIn = co_await logic->Authenticate();
  if (!signedIn) co_return co_await Tell({Failed});
  const std::optional<AccountInfo> linked = co_await logic->GetLinkedAccountInfo();
  // An answer with user id 0 counts as no linked account, the same as no answer.
  if (linked && linked->userId != 0) co_return co_await ChooseAccount(logic, *linked);
  co_return co_await Tell({NeedToStoreCode});
}

}  // namespace

Task<> AccountLink::TellFailure(UI::Canvas canvas) {
  co_await DialogHelper::ShowErrorDialog(TextOf(TextUICommon::LINK_SAVE_DATA_FAILED_SUBJECT),
                                         TextOf(TextUICommon::LINK_SAVE_DATA_FAILED_CONTENT1), canvas);
}

void LinkAccountView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("LinkPlayGamesButton", LinkPlayGamesButton);
  f("CloseButton", CloseButton);
}

void LinkAccountPresenter::Setup() {
  view->LinkPlayGamesButton->onClick.Add(this, [this] { WhileBusy(*view, PressLinkButton()); });
  view->CloseButton->onClick.Add(this, [this] { CloseWith(); });
}

LoadSet LinkAccountPresenter::RequiredMasterData() const {
  return {ParamTextCatalog::I()->GetIParam(TextType::TextPlatform)};
}

Task<> LinkAccountPresenter::PressLinkButton() {
  const Result result = co_await DoLinkAccount();
  // NeedToStoreCode closes the screen too; storing the code is left to whoever gets the result.
  if (result.status == Succeeded || result.status == NeedToStoreCode) CloseWith(result);
}

}  // namespace Qel
