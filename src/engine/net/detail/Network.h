#pragma once

#include <functional>

#include <boost/asio/io_context.hpp>

// The one event loop behind all sockets. The frame polls it in FrameStage::Poll, and no thread runs it.
namespace Qel::Network {

boost::asio::io_context& Context();

// Calls `startReading` at once, or in the next frame when this one has spent its time on the network: so that a peer
// that never pauses can't hold up the frame, and yet whatever is read is dealt with in the same frame.
void WhenThereIsTime(std::function<void()> startReading);

}  // namespace Qel::Network
