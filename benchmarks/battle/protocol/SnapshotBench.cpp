#include <algorithm>
#include <chrono>
#include <cstring>
#include <deque>

#include "battle/protocol/MessageUtility.h"
#include "battle/protocol/link/ClientLink.h"
#include "battle/protocol/link/ServerLink.h"
#include "benchmarks/support/Allocations.h"
#include "engine/object/Own.h"
#include "tools/wiretrial/TestWorld.h"

// Each takes the number of players.
namespace Qel::Packet {
namespace {

constexpr size_t HistorySize = 32;
constexpr int WarmUpFrames = 4000;  // until the pools have seen their fullest moment

// Times one stage of each frame. The median is blind to the moments in which another process had the core.
class Stopwatch {
 public:
  template <class Stage>
  void Time(Stage stage) {
    const auto start = std::chrono::steady_clock::now();
    stage();
    samples.push_back(std::chrono::steady_clock::now() - start);
  }

  double MedianNanoseconds() {
    std::ranges::sort(samples);
    return samples[samples.size() / 2].count();
  }

 private:
  std::vector<std::chrono::duration<double, std::nano>> samples;
};

// The yardstick: the world as flat 32-bit fields, 35 for a player, 8 for an object, 6 for a chest, copied in a warm
// cache.
double FlatCopyNanoseconds(const WorldSnapshot& world) {
  constexpr int SampleCount = 200;
  constexpr int CopiesPerSample = 50;
  const size_t fields =
      world.playerSyncs.size() * 35 + world.bulletSyncs.size() * 8 + world.treasureChestSyncs.size() * 6;
  const std::vector<int32_t> from(fields, 1);
  std::vector<int32_t> to(fields);
  Stopwatch copies;
  for (int sample = 0; sample < SampleCount; ++sample) {
    copies.Time([&] {
      for (int copy = 0; copy < CopiesPerSample; ++copy) {
        benchmark::DoNotOptimize(std::memcpy(to.data(), from.data(), fields * sizeof(int32_t)));
      }
    });
  }
  return copies.MedianNanoseconds() / CopiesPerSample;
}

// What a server hands over if it makes every record anew in every frame, without Shared::Refill.
Shared<WorldSnapshot> Unshared(Shared<WorldSnapshot> snapshot) {
  WorldSnapshot& world = snapshot.Edit();
  for (auto& player : world.playerSyncs) player.Edit();
  for (auto& object : world.bulletSyncs) object.Edit();
  for (auto& chest : world.treasureChestSyncs) chest.Edit();
  return snapshot;
}

// Reports the largest delta frame in bytes, the flat copy in nanoseconds, and each stage in flat copies:
//   encode  from the snapshot to its frame
//   read    from the frame to its WorldSnapshotDiff
//   merge   copying the baseline, reading the delta's fields into the copy, releasing the oldest snapshot
void Stages(benchmark::State& state, bool isShared) {
  TestWorld world(static_cast<int>(state.range()));
  SnapshotSender sender(HistorySize);
  SnapshotReceiver receiver(HistorySize);
  BitWriter writer;
  Stopwatch encode, read, merge;
  size_t largest = 0;
  std::deque<Shared<WorldSnapshot>> complete;  // the server's own history, which outlasts each viewer's
  for (auto _ : state) {
    world.Move();
    complete.push_back(isShared ? world.Snapshot() : Unshared(world.Snapshot()));
    ByteView frame;
    Shared<WorldSnapshotDiff> diff;
    encode.Time([&] { frame = MessageUtility::Write(writer, *sender.MakeDiff(complete.back())); });
    read.Time([&] { diff = MessageUtility::Read<WorldSnapshotDiff>(frame); });
    merge.Time([&] { receiver.Rebuild(*diff); });
    sender.Acknowledge(world.Frame());
    if (complete.size() > HistorySize) complete.pop_front();
    if (diff->baselineFrame > 0) largest = std::max(largest, frame.size());
  }
  if (receiver.Newest() != world.Snapshot()) state.SkipWithError("The client's world is not the server's");

  const double flatCopy = FlatCopyNanoseconds(*world.Snapshot());
  state.counters["bytes"] = largest;
  state.counters["flatCopy"] = flatCopy;
  state.counters["encode"] = encode.MedianNanoseconds() / flatCopy;
  state.counters["read"] = read.MedianNanoseconds() / flatCopy;
  state.counters["merge"] = merge.MedianNanoseconds() / flatCopy;
}

// All of it through the loopback: the world moves, the diff is sent and merged, the acknowledgement comes back.
void WholeFrame(benchmark::State& state) {
  TestWorld world(static_cast<int>(state.range()));
  const auto server = MakeOwn<ServerLink>(HistorySize);
  const auto client = MakeOwn<ClientLink>(HistorySize);
  server->Attach(*client);
  server->LetIn(LocalConnection);
  client->On<WorldSnapshotDiff>([&](const WorldSnapshotDiff& diff) { client->Accept(diff); });
  const auto step = [&] {
    world.Move();
    server->SendSnapshot(LocalConnection, world.Snapshot());
    client->DrainLocal();
    server->DrainLocal();
  };
  while (world.Frame() < WarmUpFrames) step();
  const AllocationCounter allocations(state);
  for (auto _ : state) step();
}

// Ten minutes of the world.
void WorldSizes(benchmark::internal::Benchmark* benchmark) {
  benchmark->Arg(60)->Arg(120)->Arg(240)->Iterations(10 * 60 * TestWorld::FramesPerSecond);
}

BENCHMARK_CAPTURE(Stages, shared, true)->Apply(WorldSizes);
BENCHMARK_CAPTURE(Stages, unshared, false)->Apply(WorldSizes);
BENCHMARK(WholeFrame)->Apply(WorldSizes);

}  // namespace
}  // namespace Qel::Packet
