#include "app/states/StateMaintenance.h"

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/task/Combine.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/net/HomeRequest.h"
#include "online/platform/DeviceUtility.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {
namespace {

// Uses a smaller font, so that its two lines don't wrap.
std::string BuiltInMessage() {
  return fmt::format("<size=42>{}</size>", SystemTextMaster::GetText(SystemTextId::TX_HOME_UNDE_MAINTENANCE_MESSAGE));
}

// Returns the text between the tags of an HTML body, one line per piece.
std::string WordsOf(std::string_view html) {
  if (const size_t body = html.find("<body"); body != html.npos) html.remove_prefix(body);
  std::string words;
  for (size_t start = html.find('>'); start != html.npos; start = html.find('>', start)) {
    const size_t end = std::min(html.find('<', ++start), html.size());
    const std::string_view piece = html.substr(start, end - start);
    if (piece.find_first_not_of(" \t\r\n") != piece.npos) words.append(words.empty() ? "" : "\n").append(piece);
    start = end;
  }
  return words;
}

// There is no web view. A URL is offered in the browser, and an HTML document is shown as plain text.
Task<> ShowMessage(std::string text) {
  const std::string close(SystemTextMaster::GetText(SystemTextId::Close));
  if (text.starts_with("http")) {
    const bool wantsPage = co_await DialogHelper::ShowConfirmDialog(BuiltInMessage(), "WEB", close, UI::Canvas::System);
    if (wantsPage) DeviceUtility::OpenBrowser(text);
    co_return;
  }
  if (text.starts_with("<html>")) text = WordsOf(text);
  co_await DialogHelper::ShowInformationDialog(text.empty() ? BuiltInMessage() : text, close, UI::Canvas::System);
}

// Failures are caught here, so that polling continues even if the message can't be shown.
Task<> ShowMaintenanceUI(std::string text) {
  try {
    co_await ShowMessage(std::move(text));
  } catch (const std::exception&) {
    Log::Failure("the maintenance's message");
  }
}

// Returns the server's maintenance message, or nothing if there is no maintenance.
Task<std::optional<std::string>> CheckMaintenance() {
  const HomeRequestOption option{.ignoreError = {::enm::ERROR_UNDER_MAINTENANCE, ::enm::ERROR_UNDER_HOME_MAINTENANCE}};
  const auto check = co_await HomeRequest::I()->Send<::Home::CheckMaintenance>(option, {});
  if (check.Result() == ::enm::ERROR_UNDER_MAINTENANCE) co_return HomeRequest::I()->MaintenanceText();
  if (check.Succeeded() && check.HasBody() && check.Body().ismaintenance()) co_return check.Body().maintenancetext();
  co_return std::nullopt;
}

}  // namespace

void StateMaintenance::OnStart() { Begin(Run()); }

void StateMaintenance::GoBoot() {
  if (!isAsking) OnlineState::GoBoot();
}

Task<> StateMaintenance::Run() {
  Input::I()->multiTouchEnabled = false;
  LoadEmptyScene();
  if (!HomeRequest::I()->MaintenanceText().empty()) co_await ShowMaintenanceUI({});
  co_await WaitForTheEnd();
  co_await Reboot();
}

Task<> StateMaintenance::WaitForTheEnd() {
  isAsking = true;
  const Finally done([this] { isAsking = false; });
  for (;;) {
    const std::optional<std::string> text = co_await CheckMaintenance();
    UIManager::I()->uiLoading->Open(0);
    co_await NextTime(PauseSeconds);
    if (!text) co_return;
    UIManager::I()->uiLoading->Close();
    co_await ShowMaintenanceUI(*text);
  }
}

}  // namespace Qel
