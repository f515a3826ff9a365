#include "app/states/StateMaintenance.h"

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/task/Combine.h"
#include "online/masterdata/texts/SystemTextMaster.h"
#include "online/net/HomeRequest.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManagerExtension.h"
#include "ui/framework/system/UILoading.h"
#include "ui/framework/web/SimpleWebView.h"

namespace Qel {
namespace {

// Uses a smaller font, so that its two lines don't wrap.
std::string BuiltInMessage() {
  return fmt::format("<size=42>{}</size>", SystemTextMaster::GetText(SystemTextId::TX_HOME_UNDE_MAINTENANCE_MESSAGE));
}

Task<> ShowDialog(std::string text) {
  const std::string close(SystemTextMaster::GetText(SystemTextId::Close));
  co_await DialogHelper::ShowInformationDialog(text.empty() ? BuiltInMessage() : text, close, UI::Canvas::System);
}

// Above the cover, like the dialog.
Task<> ShowPage(SimpleWebContent page) {
  co_await UIManagerExtension::Show<SimpleWebPresenter>(UI::Canvas::System, HomeUI::SIMPLE_WEB_VIEW, nullptr,
                                                        std::move(page));
}

// The text may be the address of a web page, or the page itself.
Task<> ShowMessage(std::string text) {
  if (text.starts_with("http")) return ShowPage({.url = std::move(text)});
  if (text.starts_with("<html>")) return ShowPage({.html = std::move(text)});
  return ShowDialog(std::move(text));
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
