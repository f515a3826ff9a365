/*
 * Tells the player about a failed request and answers whether to try it again. Prepare loads the
 * error texts and then fills the view from the input; the buttons answer through CloseWith, true
 * for a retry and false otherwise. Copying and reporting use the same text and show a dialog of
 * their own before they close this one. Texts come from the error table where it has them, and
 * from the system texts as a fallback.
 */
#include "ui/framework/dialogs/NetworkDialog.h"

#include "engine/base/Utf8.h"
#include "engine/fields/Fields.h"
#include "engine/format/Format.h"
#include "engine/input/Clipboard.h"
#include "engine/task/Combine.h"
#include "engine/ui/controls/Button.h"
#include "online/masterdata/texts/ParamTextCatalog.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/masterdata/texts/Texts.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/Results.h"
#include "online/net/ServerDateTime.h"
#include "proto/enumeration.pb.h"
#include "proto/tables/KeyHash.h"
#include "ui/framework/dialogs/BugReport.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/widgets/Captions.h"
#include "ui/framework/widgets/DoubleTap.h"

namespace Qel {
namespace {

const Registered<NetworkDialog, NetworkDialogPresenter> registered;

std::string SystemText(SystemTextId id) { return std::string(SystemTextMaster::GetText(id)); }

// The end of the host's name tells support which server has answered.
std::string CodeOf(const NetworkDialogContent& content) {
  constexpr size_t SuffixLength = 3;
  const std::string& host = content.hostName;
  // For result 5, the host "abcde" gives "5.cde", and "ab", being too short, gives "5.". The cut
  // counts bytes and may split a character, so the suffix is repaired before it is shown.
  const std::string suffix = host.size() < SuffixLength ? "" : host.substr(host.size() - SuffixLength);
  return fmt::format("{}.{}", static_cast<int>(content.result), Utf8::Repaired(suffix));
}

std::string MessageOf(::enm::Result result) {
  const std::string& text = TextOf(TextType::TextNetworkError, KeyHash(ProtocolEx::OriginalName(result)));
  // Empty when the table has no such entry, for example because it could not be loaded. The system
  // texts then tell maintenance apart from everything else.
  if (!text.empty()) return text;
  return SystemText(result == ::enm::ERROR_UNDER_MAINTENANCE
                        ? SystemTextId::TX_HOME_UNDE_MAINTENANCE_MESSAGE
                        : SystemTextId::TX_NETWORK_URGENT_ERROR_MESSAGE_CONNECTING);
}

// "ErrorTimeout" for ERROR_TIMEOUT; the number if it has no name.
std::string ReportedName(::enm::Result result) {
  // A server may send a number that this enumeration doesn't know, and the report should still
  // carry it.
  if (!::enm::Result_IsValid(result)) return std::to_string(static_cast<int>(result));
  std::string name;
  bool startsWord = true;
  for (const char letter : ProtocolEx::OriginalName(result)) {
    // In ERROR_TIMEOUT the first E stays, RROR becomes rror, the underscore is dropped, and the T
    // after it stays a capital.
    if (letter != '_') name += startsWord ? letter : static_cast<char>(std::tolower(letter));
    startsWord = letter == '_';
  }
  return name;
}

}  // namespace

void NetworkDialog::Fields(FieldVisitor& f) {
  BaseView::Fields(f);
  f("message", message);
  f("errorCode", errorCode);
  f("btnRetry", btnRetry);
  f("btnCancel", btnCancel);
  f("btnClose", btnClose);
  f("btnCopy", btnCopy);
  f("btnReport", btnReport);
}

void NetworkDialog::OnCreate() {
  CaptionOf(*btnRetry).SetText(SystemText(SystemTextId::Retry));
  CaptionOf(*btnCancel).SetText(SystemText(SystemTextId::Cancel));
  CaptionOf(*btnClose).SetText(SystemText(SystemTextId::Close));
}

void NetworkDialog::Fill(const NetworkDialogContent& content) const {
  // CLOSE shows the close button alone, RETRY_AND_CANCEL shows retry and cancel, and another mode
  // shows retry alone, so the player always has a way out.
  btnRetry->object->SetActive(content.buttonMode != NetworkButtonMode::CLOSE);
  btnCancel->object->SetActive(content.buttonMode == NetworkButtonMode::RETRY_AND_CANCEL);
  btnClose->object->SetActive(content.buttonMode == NetworkButtonMode::CLOSE);
  errorCode->SetText(Format(SystemText(SystemTextId::TX_NETWORK_URGENT_ERROR_CODE_LABEL), CodeOf(content)));
  message->SetText(MessageOf(content.result));
}

void NetworkDialogPresenter::Setup() {
  // It comes unasked, and "Cancel" may appear under a finger that is pressing something else.
  SitOutDoubleTapOnOpen(view);
  view->btnRetry->onClick.Add(this, [this] { CloseWith(true); });
  view->btnCancel->onClick.Add(this, [this] { CloseWith(false); });
  view->btnClose->onClick.Add(this, [this] { CloseWith(false); });
  // Bound to the presenter, so the task doesn't go on using it after it is gone.
  view->btnCopy->onClick.Add(this, [this] { Copy().EndWith(this).Ignore(); });
  view->btnReport->onClick.Add(this, [this] { Report().EndWith(this).Ignore(); });
}

Task<> NetworkDialogPresenter::Prepare() {
  // The network may be what has failed, so a failed load is swallowed and the dialog still opens.
  // It must come before Fill, which looks up the message.
  co_await Try(ParamTextCatalog::I()->Load(TextType::TextNetworkError, /*useCache=*/false));
  view->Fill(input);
}

Task<> NetworkDialogPresenter::Copy() {
  if (IsAnswering()) co_return;
  Clipboard::Set(ReportText());
  co_await DialogHelper::ShowInformationDialog(SystemTextMaster::Translated("コピーしました"), UI::Canvas::System);
  // Copying counts as giving up, whichever buttons are shown: the caller gets false and doesn't
  // retry.
  CloseWith(false);
}

Task<> NetworkDialogPresenter::Report() {
  if (IsAnswering()) co_return;
  const bool isSent = co_await SendBugReport(ReportText(), UI::Canvas::System);
  // A report that didn't go out leaves the dialog open, so the player can still copy the text or
  // choose another button.
  if (isSent) CloseWith(false);
}

std::string NetworkDialogPresenter::ReportText() const {
  const std::string date = ServerDateTime::FromUnixTimeToDateString(ServerDateTime::I()->NowUnixTime());
  // An empty field still leaves its line, so the order stays readable. The date is the server time
  // at the tap, not that of the error.
  return fmt::format("{}\n{}\n{}\n{}\n{}\n{}\n", HomeWebSocket::I()->UserId(), date, input.hostName,
                     ReportedName(input.result), input.dbgMessage, input.stackTrace);
}

}  // namespace Qel
