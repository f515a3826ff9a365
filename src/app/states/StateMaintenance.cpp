#include "app/states/StateMaintenance.h"

#include "engine/task/Awaiters.h"
#include "home/net/HomeRequest.h"
#include "proto/home.pb.h"

namespace Qel {

void StateMaintenance::OnStart() { Run().EndWith(this).Ignore(); }

Task<> StateMaintenance::Run() {
  const HomeRequestOption option{.ignoreError = {::enm::ERROR_UNDER_MAINTENANCE, ::enm::ERROR_UNDER_HOME_MAINTENANCE}};
  for (;;) {
    const auto check = co_await HomeRequest::I()->Send<::Home::CheckMaintenance>(option, {});
    co_await NextTime(PauseSeconds);
    if (check.HasBody() && check.Body().ismaintenance()) continue;
    if (check.Result() != ::enm::ERROR_UNDER_MAINTENANCE) break;
  }
  co_await Reboot();
  OnlineState::GoBoot();
}

}  // namespace Qel
