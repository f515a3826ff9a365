#include "app/states/StateMaintenance.h"

#include "engine/base/Log.h"
#include "engine/input/Input.h"
#include "engine/task/Combine.h"
#include "home/net/HomeRequest.h"
#include "masterdata/texts/SystemTextMaster.h"
#include "proto/home.pb.h"
#include "ui/framework/dialogs/DialogHelper.h"
#include "ui/framework/manager/UIManager.h"
#include "ui/framework/system/UILoading.h"

namespace Qel {
namespace {

Task<> ShowMessage(std::string text) {
  if (text.empty()) text = SystemTextMaster::GetText(SystemTextId::TX_HOME_UNDE_MAINTENANCE_MESSAGE);
  co_await DialogHelper::ShowInformationDialog(
      std::move(text), std::string(SystemTextMaster::GetText(SystemTextId::Close)), UI::Canvas::System);
}

// A message that can't be shown is no reason to stop asking.
Task<> ShowMaintenanceUI(std::string text) {
  try {
    co_await ShowMessage(std::move(text));
  } catch (const std::exception&) {
    Log::Failure("the maintenance's message");
  }
}

// What the server has to say; nothing if it tells of no maintenance.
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
