/*
 * Puts a message on a dialog without buttons, first in Prepare and later through UpdateText, and
 * tells the handler when the view has closed.
 */
#include "ui/framework/dialogs/TextOnlyDialog.h"

#include "engine/fields/Fields.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/texts/Texts.h"
#include "online/platform/DeviceUtility.h"

namespace Qel {

const Registered<TextOnlyDialog, TextOnlyDialogPresenter> registered;

void TextOnlyDialog::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("message", message);
}

void TextOnlyDialogPresenter::Setup() {
  view->OnViewClosed.Add(this, [this] { handler.OnClosed(); });
}

Task<> TextOnlyDialogPresenter::Prepare() {
  UpdateText(input.message);
  return {};
}

void TextOnlyDialogPresenter::UpdateText(const std::string& message) { view->message->SetText(message); }

// The key is answered with a toast and closes nothing, because the opener decides when the message
// goes.
void TextOnlyDialogPresenter::OnPressBackKey() {
  ToastUtility::ShowToastMessage(TextOf(TextUICommon::BACK_KEY_IS_INVALID));
}

}  // namespace Qel
