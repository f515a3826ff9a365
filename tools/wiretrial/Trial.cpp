/*
 * Drives a server and its clients through a trial in two ways. RunLocally attaches one client
 * directly to a server and lets them take turns. RunTrialInTwoProcesses forks the server and steps
 * three clients, each behind its own LossyRelay, until the server's process ends. It ends once the
 * clients have seen the last frame and disconnected, and its exit status tells whether it had to
 * drop anything.
 */
#include "tools/wiretrial/Trial.h"

#include <csignal>
#include <thread>

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/base/Finally.h"
#include "engine/base/Log.h"
#include "tools/lossyrelay/LossyRelay.h"
#include "tools/wiretrial/TrialClient.h"
#include "tools/wiretrial/TrialServer.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;

constexpr auto Loopback = "127.0.0.1";
constexpr LossyRelay::Faults BadNetwork{.lost = 1.0f / 3, .late = 0.05f, .twice = 0.05f, .damaged = 0.01f};
// A busy machine may hold up one of the processes for seconds.
constexpr DatagramSettings Patient{.disconnectTimeout = 120s};
// The server waits for a player who has fallen so far behind: then it is the machine that is slow, not the network.
constexpr int32_t MaxFramesAhead = TrialHistorySize / 2;
constexpr auto FrameTime = 200us;
constexpr auto WaitingTime = 5ms;
constexpr auto LongestTrial = 10min;
constexpr auto Nap = 50us;

// Of 12000 frames, the late spectator misses the first half and joins at 6000; the other roles
// join at once.
int32_t JoinFrameOf(TrialRole role, int32_t lastFrame) { return role == TrialRole::LateSpectator ? lastFrame / 2 : 0; }

TrialReport RunLocally(TrialRole role, int32_t lastFrame) {
  TrialServer server;
  TrialClient client(role);
  while (server.Frame() < JoinFrameOf(role, lastFrame)) server.StepWorld();
  server.Link().Attach(client.Link());
  client.Join();
  for (; server.Frame() <= lastFrame; server.StepWorld()) {
    // Comes before sending, so the join request is handled before the first world goes out.
    server.Receive();
    server.SendWorld();
    client.Receive();
  }
  return client.Report();
}

// Repeats the last frame until everybody has left.
void Serve(TrialServer& server, int32_t lastFrame) {
  while (server.Frame() < lastFrame || !server.Link().Connections().empty()) {
    // Sends on every pass, even if the frame hasn't moved on, so that a later pass makes up for a
    // lost datagram.
    server.SendWorld();
    std::this_thread::sleep_for(FrameTime);
    server.Receive();
    // MaxFramesAhead is 32 / 2 = 16: while the player is at frame 100, the server goes no further
    // than 116.
    if (server.Frame() < std::min(lastFrame, server.PlayersFrame() + MaxFramesAhead)) {
      server.StepWorld();
    } else {
      std::this_thread::sleep_for(WaitingTime);
    }
  }
}

[[noreturn]] void RunServerProcess(TrialServer& server, int32_t lastFrame) {
  // The kernel kills the server when its parent dies, so it can't be left running alone.
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  try {
    Serve(server, lastFrame);
    // _exit skips the exit handlers and static destructors that the fork has copied from the
    // parent.
    _exit(server.Link().Dropped() == Packet::DropCounts{} ? EXIT_SUCCESS : EXIT_FAILURE);
  } catch (...) {
    Log::Failure("The trial's server");
    _exit(EXIT_FAILURE);
  }
}

// A client behind its own bad network.
class RemoteClient {
 public:
  RemoteClient(TrialRole role, uint16_t serverPort) : client(role), relay(serverPort, BadNetwork) {
    // The handler keeps this object's address, so a RemoteClient must stay where it was
    // constructed.
    client.Link().disconnected.Add(&client.Link(), [this] { hasEnded = true; });
  }

  const TrialReport& Report() const { return client.Report(); }

  void Step(int32_t playersFrame, int32_t lastFrame) {
    if (!hasBegun && playersFrame >= JoinFrameOf(Report().role, lastFrame)) {
      client.Link().Connect(Loopback, relay.Port(), Patient);
      hasBegun = true;
    }
    relay.Update();
    client.Receive();
    const bool isDone = Report().isAdmitted && Report().lastFrame == lastFrame;
    if (hasEnded && !isDone) throw std::runtime_error("A client of the trial lost its connection");
    // Step goes on being called until the server's process ends, hence the test for a connection
    // that is already closed.
    if (isDone && client.Link().IsConnected()) client.Link().Disconnect();
  }

 private:
  TrialClient client;
  LossyRelay relay;
  bool hasBegun = false;
  bool hasEnded = false;
};

}  // namespace

TrialReports RunTrialInOneProcess(int32_t lastFrame) {
  return {RunLocally(TrialRole::Player, lastFrame), RunLocally(TrialRole::LateSpectator, lastFrame),
          RunLocally(TrialRole::SilentSpectator, lastFrame)};
}

TrialReports RunTrialInTwoProcesses(int32_t lastFrame) {
  TrialServer server;
  // Port 0 lets the system choose a free one. Listening before the fork lets the child inherit the
  // bound socket while the parent learns the port.
  server.Link().Listen(0, Loopback, Patient);
  const uint16_t port = server.Link().Network().Port();
  pid_t running = fork();
  if (running < 0) throw std::runtime_error("Can't start the trial's server");
  if (running == 0) RunServerProcess(server, lastFrame);
  const Finally endServer([&] {
    if (running && kill(running, SIGKILL) == 0) waitpid(running, nullptr, 0);
  });
  server.Link().Network().Shutdown();  // closes only this process's copy of the socket

  RemoteClient player(TrialRole::Player, port);
  RemoteClient late(TrialRole::LateSpectator, port);
  RemoteClient silent(TrialRole::SilentSpectator, port);
  const auto deadline = std::chrono::steady_clock::now() + LongestTrial;
  int status = 0;
  // With WNOHANG, waitpid gives 0 for as long as the server runs, so the clients keep stepping.
  while (waitpid(running, &status, WNOHANG) == 0) {
    for (RemoteClient* client : {&player, &late, &silent}) client->Step(player.Report().lastFrame, lastFrame);
    if (std::chrono::steady_clock::now() > deadline) throw std::runtime_error("The trial has stalled");
    std::this_thread::sleep_for(Nap);
  }
  // The child has been collected and its pid may be used again; zero keeps endServer from killing
  // another process.
  running = 0;
  if (status != 0) throw std::runtime_error("The trial's server failed, or had to drop a frame of an honest client");
  return {player.Report(), late.Report(), silent.Report()};
}

}  // namespace Qel
