/*
 * Two dialogs that turn a button press into an answer. The first yields an age group; the second
 * takes that group as its input, shows the monthly limit for it and yields yes or no. Neither
 * stores or sends anything, so acting on the answers is up to the caller.
 */
#include "home/shop/AgeVerification.h"

#include "engine/fields/Fields.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/TuningCatalogs.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "proto/enumeration.pb.h"
#include "proto/tables/ParamAll.pb.h"

namespace Qel {
namespace {

const Registered<AgeVerificationDialog, AgeVerificationPresenter, AgeConfirmDialog, AgeConfirmPresenter> registered;

// In yen.
int MonthlyLimit(::enm::PurchaseAge age) {
  // One table entry holds both limits, param02 for UNDER_16 and param03 for UNDER_20. Any other
  // age gives 0, so the confirm dialog is meant for these two groups.
  const ::ParamAll::Item& limits = ParamAllCatalog::I()->GetByKey("PURCHASE_LIMIT_BY_AGE");
  if (age == ::enm::UNDER_16) return int(limits.param02());
  return age == ::enm::UNDER_20 ? int(limits.param03()) : 0;
}

}  // namespace

void AgeVerificationDialog::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("Under16Button", Under16Button);
  f("Under20Button", Under20Button);
  f("UnlimitedButton", UnlimitedButton);
  f("CloseButton", CloseButton);
}

void AgeVerificationPresenter::Setup() {
  view->Under16Button->onClick.Add(this, [this] { CloseWith(::enm::UNDER_16); });
  view->Under20Button->onClick.Add(this, [this] { CloseWith(::enm::UNDER_20); });
  view->UnlimitedButton->onClick.Add(this, [this] { CloseWith(::enm::PURCHASE_AGE_UNLIMITED); });
  view->CloseButton->onClick.Add(this, &AgeVerificationPresenter::OnPressBackKey);
}

// The close button comes here too, so the caller needs one check for a player who gave no age.
void AgeVerificationPresenter::OnPressBackKey() { CloseWith(::enm::PURCHASE_AGE_NONE); }

void AgeConfirmDialog::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("PurchaseablePriceText", PurchaseablePriceText);
  f("YesButton", YesButton);
  f("NoButton", NoButton);
}

LoadSet AgeConfirmPresenter::RequiredMasterData() const { return {ParamAllCatalog::I(), Texts(TextType::TextUIShop)}; }

void AgeConfirmPresenter::Setup() {
  view->YesButton->onClick.Add(this, [this] { CloseWith(true); });
  view->NoButton->onClick.Add(this, [this] { CloseWith(false); });
}

Task<> AgeConfirmPresenter::Prepare() {
  // The input is the age group that the caller passed when it opened the dialog.
  view->PurchaseablePriceText->SetText(TextOf(TextUIShop::PURCHASE_LIMIT_AMOUNT_THIS_MONTH, MonthlyLimit(input)));
  return {};
}

}  // namespace Qel
