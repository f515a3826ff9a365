/*
 * Shows a waiting vault and closes with the player's choice. Prepare fills in picture, name and
 * owned credits once, and FrameStep rewrites the time left and the price from the server's clock.
 * Both the shown price and the returned one come from Price, so they follow one rule.
 */
#include "home/vault/VaultUnlockDialog.h"

#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "home/vault/VaultUtility.h"
#include "online/masterdata/catalogs/AccountCatalogs.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/ServerDateTime.h"
#include "online/user/UserData.h"
#include "proto/common.pb.h"
#include "proto/tables/VaultData.pb.h"

namespace Qel {
namespace {

const Registered<VaultUnlockDialogView, VaultUnlockDialogPresenter> registered;

}  // namespace

void VaultUnlockDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("picture", picture.image);
  f("nameText", nameText);
  f("timeText", timeText);
  f("priceText", priceText);
  f("ownedText", ownedText);
  f("unlockButton", unlockButton);
  f("cancelButton", cancelButton);
}

LoadSet VaultUnlockDialogPresenter::RequiredMasterData() const {
  return {VaultDataCatalog::I(), ParamAllCatalog::I(), Texts(TextType::TextVault), Texts(TextType::TextUIVault),
          Texts(TextType::TextUIVaultUnlockBoostDialog)};
}

void VaultUnlockDialogPresenter::Setup() {
  // The price is worked out at the press and can differ from the one last drawn, as time has gone
  // on.
  view->unlockButton->onClick.Add(this, [this] { CloseWith({.doUnlock = true, .price = Price()}); });
  // Cancelling and the back key close alike, with the default choice: no unlocking and a price of
  // 0.
  view->cancelButton->onClick.Add(this, &VaultUnlockDialogPresenter::OnPressBackKey);
}

Task<> VaultUnlockDialogPresenter::Prepare() {
  const ::VaultData::Item& vault = VaultDataCatalog::I()->GetById(input.vaultId);
  view->picture.Load(VaultDataExt::ImageFilePath(vault));
  view->nameText->SetText(VaultDataExt::Name(vault));
  view->ownedText->SetText(FormatValue(UserData::I()->BalanceFor(PaymentType::Credit), "#,0"));
  return {};
}

int64_t VaultUnlockDialogPresenter::Price() const {
  return VaultUtility::CalcUnlockBoostCost(input.timeOpen, ServerDateTime::I()->NowUnixTime());
}

void VaultUnlockDialogPresenter::FrameStep() {
  if (!view->IsVisible()) return;
  view->timeText->SetText(VaultUtility::GetTimeLeftText(input.timeOpen, ServerDateTime::I()->NowUnixTime()));
  const int64_t price = Price();
  // At 0 or below, the text for free stands in place of a number. An unlock can thus come back
  // with the price 0, so the caller must go by doUnlock to tell it from a cancel.
  view->priceText->SetText(price > 0 ? FormatValue(price, "#,0") : TextOf(TextUIVault::VALUT_UNLOCK_FREE));
}

}  // namespace Qel
