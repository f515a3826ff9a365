#include <fstream>
#include <list>
#include <thread>

#include <benchmark/benchmark.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include "engine/storage/Folders.h"
#include "tests/game/GameTest.h"
#include "tools/crowd/Guests.h"
#include "tools/crowd/WireClient.h"
#include "tools/lossyrelay/LossyRelay.h"

namespace Qel {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

constexpr uint16_t ServerPort = 47777;
constexpr auto LandingTime = 20s;
constexpr auto MeasuredTime = 40s;

// `jyrn --server` as a process of its own, with light clients in real time. The first is connected through a
// faultless relay, which counts its datagrams.
class FullServer : public GameTest {
 public:
  explicit FullServer(int clientCount) : guests(Guests::Numbered(clientCount)) {
    std::vector<std::string> words = guests.ServerOptions(folder.path);
    words.insert(words.begin(), {Folders::Program() / "jyrn", "--server", "--profile=benchmark", "--stage=101",
                                 "--home=" + server->Address(), fmt::format("--port={}", ServerPort)});
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    if (posix_spawn(&process, arguments[0], nullptr, nullptr, arguments.data(), environ) != 0) {
      throw std::runtime_error("can't start " + words[0]);
    }
    Join();
  }

  ~FullServer() override {
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
  }

  // All clients, anew.
  void Join() {
    clients.clear();
    for (int id = 1; id <= guests.initInfo.player_size(); ++id)
      clients.emplace_back(id == 1 ? relay.Port() : ServerPort, guests.RequestOf(id));
  }

  // Ends early when the condition holds.
  void Run(Clock::duration time, const std::function<bool()>& condition = [] { return false; }) {
    for (const auto end = Clock::now() + time; Clock::now() < end && !condition();) {
      std::this_thread::sleep_until(nextFrame += 16667us);
      relay.Update();
      for (WirePlayer& client : clients) client.Step(float(FrameSeconds));
      relay.Update();
    }
  }

  // Of all its threads.
  double CpuSeconds() const {
    clockid_t clock{};
    timespec used{};
    clock_getcpuclockid(process, &clock);
    clock_gettime(clock, &used);
    return double(used.tv_sec) + double(used.tv_nsec) / 1e9;
  }

  // A line of its status.
  double Megabytes(std::string_view key) const {
    std::ifstream status(fmt::format("/proc/{}/status", process));
    for (std::string word; status >> word && word != key;) {
    }
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes / 1024;
  }

  const Guests guests;
  LossyRelay relay{ServerPort, {}};
  std::list<WirePlayer> clients;

 private:
  void TestBody() override {}

  pid_t process = 0;
  Clock::time_point nextFrame = Clock::now();
};

// A battle server with so many clients, and bots in the rest of its 36 places, once all have left the buses. The bytes
// are those of one client's datagrams, without the 28 bytes of IP and UDP in each.
void ServerWithClients(benchmark::State& state) {
  FullServer match(int(state.range(0)));
  const WirePlayer& watched = match.clients.front();
  const auto isPlaying = [&] { return watched.Progress() == TeamSurvivalProgress::PlayingRobberyPhase; };
  match.Run(90s, isPlaying);
  if (!isPlaying() || !std::ranges::all_of(match.clients, &WireClient::isAdmitted)) {
    return state.SkipWithError("the match has not begun with all clients");
  }
  match.Run(LandingTime);

  const double cpuBefore = match.CpuSeconds();
  const int snapshotsBefore = watched.snapshotCount;
  match.relay.traffic = {};
  std::map<Packet::MessageType, double> bytesByType;
  const ListenerId counting =
      watched.Link().Network().dataReceived.Add(&watched.Link(), [&](ConnectionId, ByteView frame) {
        bytesByType[Packet::MessageUtility::TypeOf(frame)] += double(frame.size());
      });
  for (auto _ : state) match.Run(MeasuredTime);
  watched.Link().Network().dataReceived.Remove(counting);
  const auto seconds = double(MeasuredTime.count());
  state.counters["core_percent"] = (match.CpuSeconds() - cpuBefore) / seconds * 100;
  state.counters["peak_MB"] = match.Megabytes("VmHWM:");
  state.counters["private_MB"] = match.Megabytes("RssAnon:");  // without the libraries, which servers share
  state.counters["bytes_down_per_s"] = double(match.relay.traffic.bytesDown) / seconds;
  state.counters["of_snapshots"] = bytesByType[Packet::MessageType::WorldSnapshotDiff] / seconds;
  state.counters["of_damages"] = bytesByType[Packet::MessageType::Damages] / seconds;
  state.counters["of_state_changes"] = bytesByType[Packet::MessageType::PlayerStateChanges] / seconds;
  state.counters["bytes_up_per_s"] = double(match.relay.traffic.bytesUp) / seconds;
  state.counters["snapshots_per_s"] = (watched.snapshotCount - snapshotsBefore) / seconds;
  state.counters["alive_at_end"] = watched.World().battleSync->alivePlayerCount;
}
BENCHMARK(ServerWithClients)->Arg(36)->Arg(1)->Iterations(1)->Unit(benchmark::kSecond);

// The server's private memory after one match and after twelve, each of which all clients leave soon.
void ServerAfterMatches(benchmark::State& state) {
  constexpr int Clients = 12, Matches = 12;
  FullServer match(Clients);
  const auto isPlaying = [&] { return match.clients.front().Progress() == TeamSurvivalProgress::PlayingRobberyPhase; };
  for (auto _ : state) {
    for (int played = 1; played <= Matches; ++played) {
      match.Run(90s, isPlaying);
      if (!isPlaying()) return state.SkipWithError("a match has not begun");
      match.Run(LandingTime);
      for (const WirePlayer& client : match.clients) client.Link().Disconnect();
      match.Run(10s);  // the server makes itself ready for the next match
      state.counters[fmt::format("MB_after_{}", played)] = match.Megabytes("RssAnon:");
      match.Join();
    }
  }
}
BENCHMARK(ServerAfterMatches)->Iterations(1)->Unit(benchmark::kSecond);

// Connections without a seat, in a process of its own that ends with this object.
class Attack {
 public:
  enum Kind { None, EmptyUpdates, UnreliableFlood, ReliableFlood };

  explicit Attack(Kind kind) : process(kind == None ? 0 : fork()) {
    if (kind != None && process == 0) Run(kind);
  }
  ~Attack() {
    if (process == 0) return;
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
  }
  Attack(const Attack&) = delete;
  Attack& operator=(const Attack&) = delete;

 private:
  [[noreturn]] static void Run(Kind kind) {
    constexpr size_t MegabyteParts = 750;  // 60 MB a second
    constexpr size_t EmptyBatches = 40;
    Packet::PlayerUpdates updates;
    updates.playerUpdates.resize(Packet::MaxListLength);
    Packet::BitWriter writer(Packet::NaNs::Kept);
    const Bytes batch = ToBytes(Packet::MessageUtility::Write(writer, updates));
    const Bytes message = kind == EmptyUpdates ? batch : Bytes(1400, 1);
    std::list<DatagramNetworkProvider> links(4);
    for (DatagramNetworkProvider& link : links) link.Initialize(/*isServer=*/false);
    std::vector<ConnectionId> connections;
    for (DatagramNetworkProvider& link : links) connections.push_back(link.Connect("127.0.0.1", ServerPort));
    for (auto frame = Clock::now();; std::this_thread::sleep_until(frame += 16667us)) {
      for (size_t index = 0; DatagramNetworkProvider & link : links) {
        link.Update();
        link.Hold();
        const size_t count = kind == EmptyUpdates ? EmptyBatches : MegabyteParts / links.size();
        for (size_t i = 0; i < count; ++i) link.Send(connections[index], message, kind == ReliableFlood);
        link.Flush();
        ++index;
      }
    }
  }

  const pid_t process;
};

// What two honest players see of a match that strangers try to halt.
void SnapshotsUnderAttack(benchmark::State& state) {
  FullServer match(2);
  const auto isPlaying = [&] { return match.clients.front().Progress() == TeamSurvivalProgress::PlayingRobberyPhase; };
  match.Run(90s, isPlaying);
  if (!isPlaying()) return state.SkipWithError("the match has not begun");
  const Attack attack(Attack::Kind(state.range(0)));
  match.Run(2s);

  struct Seen {
    int first = 0, last = 0;
    Clock::time_point time = Clock::now();
    Clock::duration longestGap{};
  };
  std::map<const WireClient*, Seen> seen;
  for (const WirePlayer& client : match.clients) seen[&client].first = seen[&client].last = client.snapshotCount;
  for (auto _ : state) {
    match.Run(MeasuredTime, [&] {
      for (auto& [client, record] : seen) {
        if (std::exchange(record.last, client->snapshotCount) == client->snapshotCount) continue;
        const auto now = Clock::now();
        record.longestGap = std::max(record.longestGap, now - std::exchange(record.time, now));
      }
      return false;
    });
  }
  double fewest = 1e9, longestGap = 0;
  for (const auto& [client, record] : seen) {
    fewest = std::min(fewest, double(record.last - record.first) / double(MeasuredTime.count()));
    longestGap = std::max(longestGap, std::chrono::duration<double, std::milli>(record.longestGap).count());
  }
  state.counters["snapshots_per_s"] = fewest;
  state.counters["longest_gap_ms"] = longestGap;
}
BENCHMARK(SnapshotsUnderAttack)
    ->DenseRange(Attack::None, Attack::ReliableFlood)
    ->Iterations(1)
    ->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Qel
