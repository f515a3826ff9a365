#pragma once

#include <algorithm>
#include <filesystem>
#include <optional>

#include "engine/storage/Folders.h"
#include "online/masterdata/MasterConfig.h"
#include "tests/support/EngineTest.h"
#include "tools/homeserver/HomeServer.h"

namespace Qel {

// An engine whose master data comes from a home server of its own, out of a copy of the real content.
class ServedTest : public EngineTest {
 protected:
  ServedTest() {
    KeepPaceWithTheOutside();
    std::filesystem::copy(Folders::Program() / "masterdata" / "", content.path);
    StartServer();
  }

  void StartServer() {
    server.emplace(HomeServer::Options{.masterData = content.path});
    Connect();
  }
  // The program's next start on the same device.
  void StartAgain() {
    Restart();
    Connect();
  }
  void LetAMinutePass() { RunFrames(1, 61); }
  // How many have reached the server since the last call.
  int TakeRequests() {
    const int all = static_cast<int>(std::ranges::count(server->Seen(), "masterData"));
    return all - std::exchange(requestsTaken, all);
  }
  void Spoil(decltype(HomeServer::Fault::action) action, int times = 1) {
    server->Inject({.on = "masterData", .times = times, .action = std::move(action)});
  }

  const TemporaryFolder content;
  std::optional<HomeServer> server;

 private:
  void Connect() {
    if (server) port = server->Port();
    Config()->SetHostToURI(false, "127.0.0.1", port);
  }
  static Ref<MasterConfig> Config() {
    return MasterConfig::I() ? MasterConfig::I() : SceneObject::Create("MasterConfig")->Add<MasterConfig>();
  }

  uint16_t port = 0;
  int requestsTaken = 0;
};

}  // namespace Qel
