#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "proto/Forward.h"
#include "tools/homeserver/Fault.h"
#include "tools/homeserver/Options.h"

namespace Qel {
namespace Serving {
struct Match;
}

// The local home server: calls, push channels, master data and the content tree on one port of the loopback.
// It runs on a thread of its own for as long as the test or program that made it keeps it. Any thread may call it,
// and what it was told holds when the call returns.
class HomeServer {
 public:
  using Options = Serving::Options;
  using Fault = Serving::Fault;

  struct PortTaken : std::runtime_error {
    using runtime_error::runtime_error;
  };

  // A battle server on a given port, which its players reach through a relay.
  struct Detour {
    uint16_t serverPort = 0;
    uint16_t relayPort = 0;
  };

  static constexpr int64_t Everybody = 0;

  explicit HomeServer(Options options = {});
  ~HomeServer();

  uint16_t Port() const;
  std::string Address() const;  // "127.0.0.1:PORT"

  // Of several faults that fit a request, the oldest is used.
  void Inject(Fault fault);
  void ClearFaults();
  void StartMaintenance(std::string text);
  void EndMaintenance();
  // Moves the server's clock ahead. What becomes due on the way is done when this returns.
  void Advance(std::chrono::milliseconds time);
  // Every client gets ERROR_INVALID_SESSION for its next call.
  void EndSessions();
  // Adds an account as a registration does, and returns the user code that a device logs in with.
  std::string OpenAccount(const std::string& name);

  // Each acts on the push channel of one user or of `Everybody`, and tells on how many.
  int Push(int64_t userId, const ::Push& push);
  int PushMessage(int64_t userId, std::string bytes);  // one binary message, whatever it holds
  int PushStream(int64_t userId, std::string bytes);   // without a frame around them
  int ClosePush(int64_t userId, std::string text);
  int DropPush(int64_t userId);

  // Starts a battle server for the users whose push channel is open, and invites them. Returns their number.
  // Throws std::invalid_argument if there is nobody, or if the stage holds no match for them.
  int StartMatch(int stageId, std::optional<Detour> detour = {});
  // Only its first step: the caller plays the battle server.
  Serving::Match SeatListeners(int stageId);

  // The users whose push channel is open.
  std::vector<int64_t> Listeners();
  // How many requests a fault keeps waiting just now.
  size_t WithheldCount() const;
  // The latest requests, the oldest first, named as in `Fault::on`.
  std::vector<std::string> Seen();
  // The texts of the problem reports that came over the push channels.
  std::vector<std::string> BugReports();

 private:
  struct Parts;
  const std::unique_ptr<Parts> parts;
};

}  // namespace Qel
