#pragma once

#include <memory>
#include <string>

#include "core/ReactiveProperty.h"
#include "engine/object/Service.h"
#include "engine/task/Gate.h"
#include "online/net/HomeRequestOption.h"
#include "online/net/HomeResponse.h"

namespace Qel {

struct HttpRequest;
struct HttpResponse;

// Sends all requests to the home server, one at a time and in order. It handles every failure with the same policy:
// dialogs, retries by the player, and the reboot. It lives for the whole run.
//
//   const auto team = co_await HomeRequest::I()->Send<::Home::GetTeam>({});  // with "proto/home.pb.h"
//   if (team.Succeeded()) Show(team.Body());
class HomeRequest : public Service<HomeRequest> {
 public:
  HomeRequest();

  // At every boot, and after a change of the host: takes the address from NetworkConfig, and counts requests from 1.
  void Init();

  // Fails only if `throwException` is set, and then usually with HomeResponseException. The request is queued when this
  // returns. It completes even if its caller is cancelled, to keep the request ids of client and server in step.
  template <class Rpc>
  Task<HomeResponse<typename Rpc::Res>> Send(HomeRequestOption option, Rpc::Req request) {
    const Task<HomeOutcome> queued = Ready(std::move(option), std::make_shared<typename Rpc::Req>(std::move(request)));
    co_return HomeResponse<typename Rpc::Res>(co_await queued);
  }
  template <class Rpc>
  Task<HomeResponse<typename Rpc::Res>> Send(Rpc::Req request) {
    return Send<Rpc>(HomeRequestOption::Default(), std::move(request));
  }

  // Whether no request runs or waits.
  bool IsEmpty() const { return queuedCount == 0; }
  // When the last one ended, on the clock of Time::Real().
  double LastRequestTime() const { return lastRequestTime; }

  // For a failure that happened elsewhere; without a result it is ERROR_CLIENT_EXCEPTION. True means retry.
  Task<bool> ShowNetworkDialog(NetworkButtonMode buttonMode, std::string dbgMessage, std::string stackTrace = {});
  Task<bool> ShowNetworkDialog(NetworkButtonMode buttonMode, ::enm::Result result, std::string dbgMessage,
                               std::string stackTrace = {});
  // Calls are counted: the overlay stays until every caller has hidden it. It makes way for a network dialog.
  void ShowNetworkLoading();
  void HideNetworkLoading();

  // Closes the push channel, then raises ForgetUser, then DoReboot. It ends in the next frame, when the state that was
  // running is gone. Until then every new request is cancelled. Failures that wait for their dialog get none.
  Task<> PrepareReboot();

  // The whole "Set-Cookie" values of the session and of the load balancer.
  const std::string& CookieQEL() const { return cookieQEL; }
  const std::string& CookieAWS() const { return cookieAWS; }
  // Both without their attributes, as the value of one "Cookie" header.
  std::string GetCookies() const;
  void ClearSession() { cookieQEL.clear(); }

  const std::string& ServerVersion() const { return serverVersion; }
  const std::string& MaintenanceText() const { return maintenanceText; }

  // While it is set, failures are thrown and start no reboot. The login sets it.
  bool throwException = false;
  Ref<INetworkDialogs> dialogs;  // while it is empty, UnattendedDialogs answers
  ReactiveLong ServerTime;       // Unix seconds, set by every answer that tells them
  Event<> ForgetUser;            // listeners drop the player's data and are no longer ready
  Event<> DoReboot;

 private:
  using Record = std::shared_ptr<::google::protobuf::Message>;
  using Envelope = std::shared_ptr<::Home::Request>;

  // HomeRequest.cpp: the queue.
  Task<HomeOutcome> Ready(HomeRequestOption option, Record body);
  Task<HomeOutcome> TakeTurn(HomeRequestOption option, Record body);
  Task<HomeOutcome> Dispatch(HomeRequestOption option, Record body);
  Task<> EndSession();

  // HomeRequestPolicy.cpp: what follows from a failure.
  Task<HomeOutcome> SendWithPolicy(HomeRequestOption option, Envelope request);
  Task<HomeOutcome> HandleOldVersion();
  Task<HomeOutcome> HandleMaintenance(HomeOutcome failure);
  Task<HomeOutcome> HandleRebootError(HomeOutcome failure);
  HomeOutcome GiveUp(::enm::Result cause, HomeOutcome outcome) const;
  Task<bool> RunDialog(NetworkDialogContent content);
  void UpdateNetworkLoading();
  Ref<INetworkDialogs> Dialogs() const;

  // HomeRequestTransport.cpp: the wire. Every failure is an outcome.
  Task<HomeOutcome> Transmit(Envelope request);
  HttpRequest ToPost(const ::Home::Request& request) const;
  HomeOutcome Accept(const HttpResponse& answer, ::Home::Request& request);

  Envelope envelope;  // its header holds the next request id
  std::string baseAddress;

  Gate turn;
  int queuedCount = 0;  // the one that runs, and those that wait
  int cancelCount = 0;  // this many of the next requests end without being sent
  int resendCount = 0;  // of the one that runs
  double lastRequestTime;

  int session = 0;  // counts the reboots
  Task<> rebooting;

  Gate dialogTurn;
  int loadingCount = 0;

  std::string cookieQEL;
  std::string cookieAWS;
  std::string serverVersion;
  std::string maintenanceText;
};

}  // namespace Qel
