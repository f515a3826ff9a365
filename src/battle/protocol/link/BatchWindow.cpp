/*
 * Slides a 32-bit mask of seen batches along with the newest number.
 */
#include "battle/protocol/link/BatchWindow.h"

#include <limits>

namespace Qel::Packet {

bool BatchWindow::Accept(int32_t batch) {
  constexpr int Width = std::numeric_limits<decltype(seen)>::digits;
  if (batch > newest) {
    // From 5 to 7 it shifts by 2; shifting by 32 or more is undefined.
    seen = batch - newest < Width ? seen << (batch - newest) : 0;
    newest = batch;
  }
  const int64_t age = int64_t{newest} - batch;
  if (age >= Width || (seen >> age & 1)) return false;
  seen |= 1u << age;
  return true;
}

}  // namespace Qel::Packet
