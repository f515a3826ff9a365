/*
 * Puts the two given texts into the view and answers true from the retry button. The copy button
 * takes the details from their label and adds a line break.
 */
#include "ui/framework/dialogs/MasterDataDialog.h"

#include "engine/fields/Fields.h"
#include "engine/input/Clipboard.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"

namespace Qel {

const Registered<MasterDataDialog, MasterDataDialogPresenter> registered;

void MasterDataDialog::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("message", message);
  f("debugMessage", debugMessage);
  f("btnRetry", btnRetry);
  f("btnCopy", btnCopy);
}

void MasterDataDialogPresenter::Setup() {
  view->btnRetry->onClick.Add(this, [this] { CloseWith(true); });
  // Copying gives no answer, so the dialog stays and the player can still retry.
  view->btnCopy->onClick.Add(this, [this] { Clipboard::Set(view->debugMessage->GetText() + "\n"); });
}

Task<> MasterDataDialogPresenter::Prepare() {
  view->message->SetText(input.message);
  view->debugMessage->SetText(input.debugMessage);
  return {};
}

}  // namespace Qel
