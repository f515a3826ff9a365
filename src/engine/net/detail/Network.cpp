#include "engine/net/detail/Network.h"

#include <chrono>
#include <optional>
#include <vector>

#include "engine/base/Finally.h"
#include "engine/frame/Frame.h"
#include "engine/net/Http.h"

namespace Qel::Network {
namespace {

using Clock = std::chrono::steady_clock;
constexpr std::chrono::milliseconds TimeInAFrame(4);
constexpr std::chrono::seconds LongestAnswer(10);

struct Loop {
  boost::asio::io_context context{1};
  std::vector<std::function<void()>> postponed;
  std::optional<Clock::time_point> deadline;  // set during a poll
};

size_t owedAnswers = 0;

// Created on first use and never destroyed, because sockets in any service may still point into it.
Loop* loop = nullptr;

void StartPostponedReads() {
  for (const auto& startReading : std::exchange(loop->postponed, {})) startReading();
}

void Poll() {
  if (!loop) return;
  loop->deadline = Clock::now() + TimeInAFrame;
  const Finally done([] { loop->deadline.reset(); });
  StartPostponedReads();
  loop->context.restart();
  loop->context.poll();
}

// All sockets are closed by now. Run their pending handlers to free the memory that those hold.
void Drain() {
  do Poll();
  while (loop && !loop->postponed.empty());
}

const FramePass polling(FrameStage::Poll, "Network", &Poll);
const FramePass draining(FrameStage::Shutdown, "Network", &Drain, ShutdownOrder::Services + 1);

}  // namespace

boost::asio::io_context& Context() {
  if (!loop) loop = new Loop;
  return loop->context;
}

void RunWithinFrameBudget(std::function<void()> startReading) {
  if (loop && loop->deadline && Clock::now() > *loop->deadline) {
    loop->postponed.push_back(std::move(startReading));
  } else {
    startReading();
  }
}

OwedAnswer::OwedAnswer() { ++owedAnswers; }
OwedAnswer::~OwedAnswer() { --owedAnswers; }

}  // namespace Qel::Network

void Qel::AwaitHttpAnswers(const std::function<size_t()>& withheld) {
  using namespace Network;
  const Clock::time_point limit = Clock::now() + LongestAnswer;
  while (owedAnswers > withheld() && Clock::now() < limit) {
    StartPostponedReads();
    loop->context.restart();
    loop->context.run_one_for(std::chrono::milliseconds(1));
  }
}
