/*
 * Fills account cards and asks two questions with them: whether to link the player's account, and
 * which of two accounts is to go on. Both presenters wire their buttons in Setup, so that each
 * button closes the dialog with its own answer, and fill the cards in Prepare. The cards look up
 * ranks, which is why both presenters require the rank catalog.
 */
#include "home/account/LinkAccountDialogs.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/SpriteImage.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/BattleCatalogs.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserManager.h"
#include "proto/common.pb.h"

namespace Qel {
namespace {

const Registered<AccountCard, LinkAccountConfirmDialogView, LinkAccountConfirmDialogPresenter> registered;
const Registered<LinkAccountChooseDialogView, LinkAccountChooseDialogPresenter> registeredChoice;

constexpr int32_t FirstRank = 101;

}  // namespace

void AccountCard::Fields(FieldVisitor& f) {
  // The visitor gets the image inside the slot, not the slot itself.
  f("battleRankIconImage", battleRankIconImage.image);
  f("accountNameText", accountNameText);
  f("lastLoginDateText", lastLoginDateText);
}

// A rank id of 0 is replaced by FirstRank, so 0 looks up 101 while 205 looks up 205. If the
// catalog has no such rank, the picture is loaded with an empty path, and the name and the date
// are still set.
void AccountCard::Show(const std::string& name, int32_t rankId, const std::string& date) {
  const auto* rank = BattleRankCatalog::I()->FindById(rankId != 0 ? rankId : FirstRank);
  battleRankIconImage.Load(rank ? BattleRankExt::ImageFilePath(*rank, /*isSmall=*/false) : "");
  accountNameText->SetText(name);
  lastLoginDateText->SetText(date);
}

void AccountCard::ShowCurrent() {
  const std::string& date = TextOf(TextUICommon::LINK_SAVE_DATA_DATA_PLAYING_NOW);
  // The user is read only after a login. Before it, the card gets a placeholder name and rank id
  // 0, which Show turns into FirstRank.
  if (!UserManager::I()->IsLoggedin()) return Show(TextOf(TextUICommon::LINK_SAVE_DATA_PLAYER_NAME_EMPTY), 0, date);
  const ::common::User& user = UserManager::I()->User();
  Show(user.profile().name(), user.battlerank().rankid(), date);
}

void AccountCard::ShowLinked(const AccountInfo& account) {
  // The last activity comes as Unix time and is turned into a date here, since Show takes finished
  // text.
  Show(account.playerName, account.battleRank, ServerDateTime::FromUnixTimeToDateString(account.lastActiveDate));
}

void LinkAccountConfirmDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("account", account);
  f("LinkButton", LinkButton);
  f("CancelButton", CancelButton);
}

LoadSet LinkAccountConfirmDialogPresenter::RequiredMasterData() const { return {BattleRankCatalog::I()}; }

void LinkAccountConfirmDialogPresenter::Setup() {
  view->LinkButton->onClick.Add(this, [this] { CloseWith(true); });
  view->CancelButton->onClick.Add(this, [this] { CloseWith(false); });
}

Task<> LinkAccountConfirmDialogPresenter::Prepare() {
  view->account->ShowCurrent();
  // Nothing has to be awaited, so this is a plain function that returns an empty task.
  return {};
}

void LinkAccountChooseDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("newAccount", newAccount);
  f("NewAccountLinkButton", NewAccountLinkButton);
  f("oldAccount", oldAccount);
  f("OldAccountLinkButton", OldAccountLinkButton);
  f("CloseButton", CloseButton);
}

LoadSet LinkAccountChooseDialogPresenter::RequiredMasterData() const { return {BattleRankCatalog::I()}; }

void LinkAccountChooseDialogPresenter::Setup() {
  view->NewAccountLinkButton->onClick.Add(this, [this] { CloseWith(LinkAccountChoice::NewAccount); });
  view->OldAccountLinkButton->onClick.Add(this, [this] { CloseWith(LinkAccountChoice::OldAccount); });
  view->CloseButton->onClick.Add(this, [this] { CloseWith(LinkAccountChoice::Cancel); });
}

Task<> LinkAccountChooseDialogPresenter::Prepare() {
  view->newAccount->ShowCurrent();
  // The input is the linked account that DoLinkAccount hands over when it shows this dialog.
  view->oldAccount->ShowLinked(input);
  return {};
}

}  // namespace Qel
