#pragma once

#include <cstdint>

namespace Qel::Packet {

// Lets each numbered batch through once, however often and in whatever order it arrives. It remembers the newest and
// the 31 before it. The battle client keeps one for Damages.
class BatchWindow {
 public:
  // False for a batch that was seen, or is too old to tell.
  bool Accept(int32_t batch);

 private:
  int32_t newest = 0;
  uint32_t seen = 0;  // bit k stands for batch newest - k
};

}  // namespace Qel::Packet
