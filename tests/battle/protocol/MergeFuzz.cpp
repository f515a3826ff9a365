#include <cstdlib>

#include "battle/protocol/snapshot/SnapshotReceiver.h"
#include "battle/protocol/snapshot/SnapshotSender.h"
#include "tools/wiretrial/TestWorld.h"

using namespace Qel;
using namespace Qel::Packet;

namespace {

// A client that holds a baseline, and the true diff to a world some frames later.
struct Scene {
  Scene() {
    SnapshotSender sender(2);
    baseline = world.Snapshot();
    client.Rebuild(*sender.MakeDiff(baseline));
    sender.Acknowledge(world.Frame());
    while (world.Frame() < 30) world.Step();
    diff = *sender.MakeDiff(world.Snapshot());
  }

  TestWorld world{6};
  SnapshotReceiver client{2};
  Shared<WorldSnapshot> baseline;
  WorldSnapshotDiff diff;
};

// The input's first two bytes tell where the damage begins. Its other bytes are laid over the delta from there.
WorldSnapshotDiff Damaged(WorldSnapshotDiff diff, ByteView input) {
  Bytes& bytes = diff.delta.bytes;
  const size_t start = (input[0] | input[1] << 8) % bytes.size();
  const ByteView damage = input.subspan(2);
  bytes.resize(std::max(bytes.size(), start + damage.size()));
  for (size_t index = 0; index < damage.size(); ++index) bytes[start + index] ^= damage[index];
  diff.delta.endBit = bytes.size() * 8;
  return diff;
}

}  // namespace

// However a delta is damaged, the baseline stays as it is, and the true diff still leads to the true world.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static const Scene scene;
  if (size < 2) return 0;
  SnapshotReceiver client = scene.client;
  try {
    client.Rebuild(Damaged(scene.diff, {data, size}));
  } catch (const PacketError&) {
    if (client.Newest() != scene.baseline) std::abort();
  }
  if (client.Rebuild(scene.diff) != scene.world.Snapshot()) std::abort();
  return 0;
}
