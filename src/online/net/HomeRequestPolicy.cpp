/*
 * Turns a failed transmission into a retry, a dialog, an exception or a failed outcome.
 * SendWithPolicy loops around Transmit until a success, a reboot or a failure that isn't retried;
 * an old version, maintenance and reboot errors branch off to their own handlers. Dialogs pass
 * through dialogTurn, so one is open at a time, and the loading overlay is recomputed when that
 * gate or loadingCount changes. The session count tells code that resumes after a wait whether a
 * reboot has come in between.
 */
#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "online/net/HomeRequest.h"
#include "online/net/IMaintenanceHandler.h"
#include "online/net/Results.h"
#include "online/net/UnattendedDialogs.h"
#include "proto/enumeration.pb.h"
#include "shell/GameState.h"

namespace Qel {
namespace {

NetworkDialogContent Make(NetworkButtonMode buttonMode, const HomeOutcome& failure, int failures = 1) {
  return {buttonMode, failure.Result(), failure.HostName(), failure.ErrorMessage(), failure.StackTrace(), failures};
}

Ref<IMaintenanceHandler> MaintenanceHandler() {
  const Ref<GameManager> manager = GameManager::I();
  return manager ? manager->currentGameState.As<IMaintenanceHandler>() : nullptr;
}

}  // namespace

Task<HomeOutcome> HomeRequest::SendWithPolicy(HomeRequestOption option, Envelope request) {
  const int sentIn = session;
  for (int failures = 1;; ++failures) {
    const HomeOutcome outcome = co_await Transmit(request);
    const ::enm::Result result = outcome.Result();
    // A reboot during the transmission ends the request here even if it failed, so that its
    // failure raises no dialog.
    if (outcome.Succeeded() || sentIn != session) co_return outcome;

    if (result == ::enm::ERROR_VERSION_APP) co_return co_await HandleOldVersion();
    if (result == ::enm::ERROR_UNDER_MAINTENANCE || result == ::enm::ERROR_UNDER_HOME_MAINTENANCE) {
      co_return co_await HandleMaintenance(outcome);
    }
    if (ProtocolEx::IsRebootError(result)) co_return co_await HandleRebootError(outcome);

    if (option.ignoreAllError || option.ignoreError.contains(result)) co_return outcome;
    // A retry sends the same envelope with its request id unchanged, since only a success raises
    // it. The count covers whole transmissions: after two retries that failed too, the dialog gets
    // 3, while a resend inside Transmit adds nothing.
    const bool retry = co_await RunDialog(Make(option.buttonMode, outcome, failures));
    if (!retry) co_return GiveUp(result, outcome);
  }
}

Task<HomeOutcome> HomeRequest::HandleOldVersion() {
  Log::Warning("home server: this version of the program is too old");
  // Declared before the pass, so it is destroyed after it: the gate is free again when the overlay
  // is recomputed, unless a waiting dialog has taken it. In the other order the overlay would stay
  // hidden after the dialog.
  const Finally bringBackLoading([this] { UpdateNetworkLoading(); });
  const Gate::Pass pass = co_await dialogTurn.Enter();
  UpdateNetworkLoading();
  co_await Dialogs()->RunUpdateDialog();
  // An exception names the real cause, ERROR_VERSION_APP, while the outcome asks for a reboot.
  co_return GiveUp(::enm::ERROR_VERSION_APP, HomeOutcome::HttpError(::enm::ERROR_REBOOT_REQUIRED, "version error"));
}

Task<HomeOutcome> HomeRequest::HandleMaintenance(HomeOutcome failure) {
  const HomeOutcome outcome = HomeOutcome::HttpError(failure.Result(), "under maintenance");
  if (const Ref<IMaintenanceHandler> handler = MaintenanceHandler()) {
    if (handler->MaintenanceDelivery() == IMaintenanceHandler::Delivery::Response) co_return outcome;
    throw HomeResponseException(failure.Result());
  }
  co_await RunDialog(Make(NetworkButtonMode::CLOSE, failure));
  co_return GiveUp(failure.Result(), outcome);
}

Task<HomeOutcome> HomeRequest::HandleRebootError(HomeOutcome failure) {
  co_await RunDialog(Make(NetworkButtonMode::CLOSE, failure));
  co_return GiveUp(failure.Result(), HomeOutcome::HttpError(::enm::ERROR_REBOOT_REQUIRED, "authentication error"));
}

HomeOutcome HomeRequest::GiveUp(::enm::Result cause, HomeOutcome outcome) const {
  if (throwException) throw HomeResponseException(cause);
  return outcome;
}

Task<bool> HomeRequest::ShowNetworkDialog(NetworkButtonMode buttonMode, std::string dbgMessage,
                                          std::string stackTrace) {
  return ShowNetworkDialog(buttonMode, ::enm::ERROR_CLIENT_EXCEPTION, std::move(dbgMessage), std::move(stackTrace));
}

Task<bool> HomeRequest::ShowNetworkDialog(NetworkButtonMode buttonMode, ::enm::Result result, std::string dbgMessage,
                                          std::string stackTrace) {
  return RunDialog({buttonMode, result, "", std::move(dbgMessage), std::move(stackTrace)});
}

// There is only one dialog. A second failure waits for it, so that each gets its own answer.
Task<bool> HomeRequest::RunDialog(NetworkDialogContent content) {
  Log::Warning("home server: {}",
               ProtocolEx::OriginalName(content.result));  // not the message, which may quote the answer
  const int failedIn = session;
  const Finally bringBackLoading([this] { UpdateNetworkLoading(); });
  const Gate::Pass pass = co_await dialogTurn.Enter();
  UpdateNetworkLoading();
  if (failedIn != session) {  // the dialog before this one has led to a reboot
    co_await rebooting;
    co_return false;
  }
  co_return co_await Dialogs()->RunNetworkDialog(std::move(content));
}

void HomeRequest::ShowNetworkLoading() {
  ++loadingCount;
  UpdateNetworkLoading();
}

void HomeRequest::HideNetworkLoading() {
  // Without the floor, a surplus hide would take the count from 0 to -1, and the next show would
  // only bring it back to 0 and leave the overlay off.
  loadingCount = std::max(loadingCount - 1, 0);
  UpdateNetworkLoading();
}

void HomeRequest::UpdateNetworkLoading() { Dialogs()->SetNetworkLoading(loadingCount > 0 && !dialogTurn.IsTaken()); }

Ref<INetworkDialogs> HomeRequest::Dialogs() const {
  return dialogs ? dialogs : Ref<INetworkDialogs>(UnattendedDialogs::I());
}

}  // namespace Qel
