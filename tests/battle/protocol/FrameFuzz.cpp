#include <cstdlib>

#include "battle/protocol/MessageUtility.h"
#include "battle/protocol/Messages.h"

using namespace Qel;
using namespace Qel::Packet;

// Whatever can be read can be written, and reads back the same.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  try {
    const ByteView frame(data, size);
    const MessageType type = MessageUtility::TypeOf(frame);
    ForEachMessage([&]<class M>() {
      if (type != M::Type) return;
      const Shared<M> message = MessageUtility::Read<M>(frame, Numbers::NoNaN);
      BitWriter writer;
      const ByteView written = MessageUtility::Write(writer, *message);
      try {
        // A diff keeps its frame's bytes as they came, which may have been longer than they need be.
        if (MessageUtility::Read<M>(written) != message && type != WorldSnapshotDiff::Type) std::abort();
      } catch (const PacketError&) {
        std::abort();
      }
    });
  } catch (const PacketError&) {
  }
  return 0;
}
