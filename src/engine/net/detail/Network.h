#pragma once

#include <functional>

#include <boost/asio/io_context.hpp>

// The one event loop behind all sockets. The frame polls it in FrameStage::Poll, and no thread runs it.
namespace Qel::Network {

boost::asio::io_context& Context();

// Calls `startReading` at once, or in the next frame if this frame has used up its network time. So a peer that never
// pauses can't stall the frame, and data is still processed in the frame in which it is read.
void RunWithinFrameBudget(std::function<void()> startReading);

// Lives while a server owes an answer, see AwaitHttpAnswers.
struct OwedAnswer {
  OwedAnswer();
  ~OwedAnswer();
  OwedAnswer(const OwedAnswer&) = delete;
  OwedAnswer& operator=(const OwedAnswer&) = delete;
};

}  // namespace Qel::Network
