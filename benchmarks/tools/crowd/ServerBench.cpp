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
    for (int id = 1; id <= clientCount; ++id)
      clients.emplace_back(id == 1 ? relay.Port() : ServerPort, guests.RequestOf(id));
  }

  ~FullServer() override {
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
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

}  // namespace
}  // namespace Qel
