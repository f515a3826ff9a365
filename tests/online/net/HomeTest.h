#pragma once

#include <algorithm>
#include <optional>

#include "engine/app/Option.h"
#include "engine/assets/BuiltinAssets.h"
#include "engine/task/Awaiters.h"
#include "online/masterdata/MasterConfig.h"
#include "online/net/HomeRequest.h"
#include "online/net/HomeWebSocket.h"
#include "online/net/NetworkConfig.h"
#include "online/net/ServerDateTime.h"
#include "proto/home.pb.h"
#include "tests/support/EngineTest.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel {

// Dialogs that note what they are asked to show, and press what the test has told them to. The test owns them.
class RecordedDialogs : public Object, public INetworkDialogs {
 public:
  Task<bool> RunNetworkDialog(NetworkDialogContent content) override {
    shown.push_back(std::move(content));
    do co_await NextFrame();
    while (staysOpen);
    if (retries == 0) co_return false;
    --retries;
    co_return true;
  }
  Task<> RunUpdateDialog() override {
    ++updatesShown;
    co_await NextFrame();
  }
  void SetNetworkLoading(bool value) override { loading = value; }

  int retries = 0;  // so many of the next dialogs are answered with retry, the others closed
  bool staysOpen = false;

  std::vector<NetworkDialogContent> shown;
  int updatesShown = 0;
  bool loading = false;
};

// The fixture of every test that talks to the home server: an engine, a local server of its own, and the connection
// pointed at it. A folder that includes this names `TEST_USES tools_homeserver`.
//
//   TEST_F(HomeTest, ...) { LogIn(); const auto gangs = Call<::Home::GetGang>(); ... }
class HomeTest : public EngineTest {
 protected:
  using Fault = HomeServer::Fault;

  explicit HomeTest(HomeServer::Options options = {}) : serverOptions(std::move(options)) {
    KeepPaceWithTheOutside();
    if (serverOptions.database.empty()) serverOptions.database = folder.path / "accounts.sqlite";
    serverOptions.secretFile = folder.path / "secret";
    StartServer();
    Connect();
  }

  // Again after `server.reset()`: on the same port, with the same accounts.
  void StartServer() { serverOptions.port = server.emplace(serverOptions).Port(); }

  // Again after Restart().
  void Connect() {
    SceneObject::Create("MasterConfig")->Add<MasterConfig>();
    Instantiate(BuiltinAssets::I()->LoadNow<Template>("System/Managers/NetworkConfig.prefab"));
    NetworkConfig::I()->OverrideStagingHost(server->Address(), {});
    HomeRequest::I()->dialogs = dialogs.Get();
    HomeRequest::I()->Init();
    ServerDateTime::I()->Setup();
  }

  // Asks for the servers, registers unless it has before, logs in, and waits until the push channel is open.
  void LogIn(const std::string& name = "Tester") {
    HomeRequest::I()->ClearSession();
    Call<::Home::ServerSource>();
    if (userCode.empty()) {
      ::Home::Register::Req registration;
      registration.set_name(name);
      userCode = Call<::Home::Register>(registration).usercode();
    }
    ::Home::Login::Req login;
    login.set_usercode(userCode);
    user = Call<::Home::Login>(login).user();
    HomeWebSocket::I()->Init(user.profile().userid());
    AwaitPushChannel();
  }

  // Whom the local games service signs in, until the options are parsed anew.
  void SitDown(const std::string& person) const {
    Option::Parse(std::vector{"--person=" + person, "--home-secret=" + serverOptions.secretFile.string()});
  }

  void AwaitPushChannel() {
    RunUntil([&] { return HomeWebSocket::I()->IsOpen() && !server->Listeners().empty(); });
  }

  // The answer of a call that must succeed.
  template <class Rpc>
  Rpc::Res Call(Rpc::Req request = {}) {
    const auto response = Await(HomeRequest::I()->Send<Rpc>(std::move(request)));
    if (response.Failed()) throw response.Cause();
    return response.Body();
  }

  // How often the server has had a request, named as in `Fault::on`.
  ptrdiff_t TimesSeen(const std::string& name) { return std::ranges::count(server->Seen(), name); }

  HomeServer::Options serverOptions;
  std::optional<HomeServer> server;
  Own<RecordedDialogs> dialogs = MakeOwn<RecordedDialogs>();
  std::string userCode;
  ::common::User user;
};

}  // namespace Qel
