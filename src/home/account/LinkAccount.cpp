/*
 * Runs the account link behind a button: it signs in, looks up what the sign-in is already linked
 * to, asks the player where that is needed, and then links or migrates. Paths that come to an
 * outcome pass through Tell, which shows a matching dialog and hands the result on. A refusal by
 * the player returns the default result, with status None. The presenter closes after Succeeded or
 * NeedToStoreCode and otherwise stays open for another try.
 */
#include "home/account/LinkAccount.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "home/account/LinkAccountDialogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/IAccountLinkLogic.h"
#include "online/platform/PlatformServiceManager.h"
#include "online/user/UserManager.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<LinkAccountView, LinkAccountPresenter> registered;

using AccountLink::Result;
using UIManagerExtension::Show;
using enum AccountLink::LinkStatus;

// Returns the result unchanged once the dialog is done, so a caller can report and return in one
// statement. Whatever is neither Failed nor NeedToStoreCode gets the success text, so a result
// with None must not be passed in.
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

// Without a player there is no account to link yet.
Task<Result> LinkCurrentAccount(Ref<IAccountLinkLogic> logic) {
  if (!UserManager::I()->IsLoggedin()) co_return co_await Tell({NeedToStoreCode});
  const bool isLinked = co_await logic->LinkAccount();
  co_return co_await Tell({isLinked ? Succeeded : Failed});
}

Task<Result> DoLinkAccount(UIOwner owner) {
  const Ref<IAccountLinkLogic> logic = PlatformServiceManager::I()->AccountLink();
  const bool signedIn = co_await logic->Authenticate();
  if (!signedIn) co_return co_await Tell({Failed});
  const std::optional<AccountInfo> linked = co_await logic->GetLinkedAccountInfo();
  // A missing record and a user id of 0 are treated alike: nothing is linked yet, so there is no
  // second account to choose and a plain confirmation is enough.
  if (!linked || linked->userId == 0) {
    const auto confirmed =
        co_await Show<LinkAccountConfirmDialogPresenter>(UI::Canvas::Modal, HomeUI::LINK_SAVE_DATA_DIALOG2, owner);
    if (!confirmed.result) co_return Result{};
    co_return co_await LinkCurrentAccount(logic);
  }
  const Ref<UserManager> player = UserManager::I();
  // The link already leads to the player who is logged in. Nothing has to change, and it counts as
  // a success.
  if (player->IsLoggedin() && player->IsMySelf(linked->userId)) co_return co_await Tell({Succeeded});

  const auto choice = co_await Show<LinkAccountChooseDialogPresenter>(UI::Canvas::Modal, HomeUI::LINK_SAVE_DATA_DIALOG1,
                                                                      owner, *linked);
  if (!choice.succeeded || choice.result == LinkAccountChoice::Cancel) co_return Result{};
  if (choice.result == LinkAccountChoice::NewAccount) co_return co_await LinkCurrentAccount(logic);
  const bool isMigrated = co_await logic->MigrateAccount();
  // The one place that sets isMigrated: a migration that works gives {Succeeded, true}, one that
  // doesn't gives {Failed, false}.
  co_return co_await Tell({isMigrated ? Succeeded : Failed, isMigrated});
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

LoadSet LinkAccountPresenter::RequiredMasterData() const { return {Texts(TextType::TextPlatform)}; }

Task<> LinkAccountPresenter::PressLinkButton() {
  const Result result = co_await DoLinkAccount(view->owner);
  if (result.status == Succeeded || result.status == NeedToStoreCode) CloseWith(result);
}

}  // namespace Qel
