/*
 * Shows the player's inquiry code and offers two ways to use it: copying it to the clipboard, or
 * opening the contact page with the code and device details filled in. Both actions run under
 * WhileBusy on the view, and read the code from UserManager rather than from the label.
 */
#include "home/inbox/InquiryDialog.h"

#include "engine/fields/Fields.h"
#include "engine/input/Clipboard.h"
#include "engine/net/Url.h"
#include "engine/platform/Platform.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/graphics/Text.h"
#include "online/masterdata/catalogs/StaticLinkCatalog.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeRequest.h"
#include "online/user/UserManager.h"
#include "shell/Version.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/screens/WhileBusy.h"

namespace Qel {
namespace {

const Registered<InquiryDialogView, InquiryDialogPresenter> registered;

}  // namespace

void InquiryDialogView::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("inquiryCodeText", inquiryCodeText);
  f("copyButton", copyButton);
  f("inquireButton", inquireButton);
  f("closeButton", closeButton);
}

LoadSet InquiryDialogPresenter::RequiredMasterData() const { return {Texts(TextType::TextUIPresent)}; }

void InquiryDialogPresenter::Setup() {
  view->copyButton->onClick.Add(this, [this] { WhileBusy(*view, CopyCode()); });
  view->inquireButton->onClick.Add(this, [this] { WhileBusy(*view, Inquire()); });
  view->closeButton->onClick.Add(this, [this] { CloseWith(); });
}

Task<> InquiryDialogPresenter::Prepare() {
  view->inquiryCodeText->SetText(UserManager::I()->InquiryCode());
  // Nothing here has to be waited for, so this is a plain function that returns a finished task.
  return {};
}

Task<> InquiryDialogPresenter::CopyCode() {
  Clipboard::Set(UserManager::I()->InquiryCode());
  co_await DialogHelper::ShowInformationDialog(TextOf(TextUICommon::INQUERY_CODE_COPIED), UI::Canvas::Modal);
}

// The page's form is filled in with what the support has to know about program and device.
Task<> InquiryDialogPresenter::Inquire() {
  IDeviceBridge& device = *Platform::I()->device;
  // co_await binds tighter than +, so the build version is awaited first and then extended: 1.2
  // and 34 give 1.2_34.
  const std::string version = co_await LoadBuildVersion() + "_" + HomeRequest::I()->ServerVersion();
  // The values carry no names, so only their order tells them apart. The code, version, model and
  // operating system are escaped, since a space or an ampersand in them would break the address.
  co_await StaticLinkCatalog::I()->Open(
      IdStaticLink::UrlContact, /*load=*/true,
      {{EscapeUrl(UserManager::I()->InquiryCode()), EscapeUrl(version), int64_t{device.SystemMemory()},
        int64_t{device.GraphicsMemory()}, device.SystemLanguage(), EscapeUrl(device.DeviceModel()),
        EscapeUrl(device.OperatingSystem())}});
}

}  // namespace Qel
