/*
 * Carries a task from its first step to its end. A flow joins the list at `newestFlow` when it
 * begins and leaves it in End, which resumes those who await the result. Cancel takes a suspended
 * flow off the list that would resume it, then resumes it at once so that its wait throws
 * Cancelled. Nothing here is locked, so all of it must run on one thread.
 */
#include "engine/task/Flow.h"

#include <vector>

#include "engine/base/Log.h"
#include "engine/frame/Frame.h"

namespace Qel {
namespace {

// Free lists of coroutine frames, by size: several times as fast as the recycling pool. The address sanitizer must see
// every free, so there is no pool with it.
constexpr size_t SizeStep = 64;
constexpr size_t SizeClasses = __has_feature(address_sanitizer) ? 0 : 64;
std::array<void*, SizeClasses> freeFrames;

Flow* newestFlow = nullptr;

const FramePass cancelling(FrameStage::Shutdown, "Tasks", &Flow::CancelAll, ShutdownOrder::Tasks);

bool IsCancellation(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const Cancelled&) {
    return true;
  } catch (...) {
    return false;
  }
}

}  // namespace

void* PooledFrame::operator new(size_t size) {
  // Sizes 64 to 127 all fall into class 1 and get 128 bytes, so a recycled block fits any size of
  // its class.
  const size_t sizeClass = size / SizeStep;
  if (sizeClass >= SizeClasses) return ::operator new(size);
  void* frame = freeFrames[sizeClass];
  if (!frame) return ::operator new((sizeClass + 1) * SizeStep);
  // A free block keeps the pointer to the next one in its own first bytes.
  freeFrames[sizeClass] = *static_cast<void**>(frame);
  return frame;
}

void PooledFrame::operator delete(void* memory, size_t size) {
  const size_t sizeClass = size / SizeStep;
  if (sizeClass >= SizeClasses) return ::operator delete(memory);
  *static_cast<void**>(memory) = std::exchange(freeFrames[sizeClass], memory);
}

void Answer::Enqueue(QueuedWait& wait) {
  (last ? last->next : first) = &wait;
  last = &wait;
}

void Answer::Dequeue(QueuedWait& wait) {
  QueuedWait* previous = nullptr;
  QueuedWait** link = &first;
  while (*link != &wait) {
    previous = *link;
    link = &previous->next;
  }
  *link = wait.next;
  if (last == &wait) last = previous;
}

void Answer::Abandon() {
  constexpr int GiverAndCaller = 2;
  if (!done && !first && holders == GiverAndCaller) OnAbandoned();
}

void Answer::EndWith(const Object& owner) {
  if (done) return;
  if (owner.IsAlive()) {
    Watch(owner);
  } else {
    Cancel();
  }
}

void Answer::SetFailure(std::exception_ptr error, const Object* origin) {
  failure = std::move(error);
  // A cancellation counts as seen, so Drop doesn't log it.
  seen = IsCancellation(failure);
  if (!seen && origin) failedIn = std::make_unique<std::string>(origin->Describe());
}

std::coroutine_handle<> Answer::Finish() {
  done = true;
  StopWatching();
  // A resumed waiter may drop the last handle while the loop still needs the queue.
  AddHolder();
  std::coroutine_handle<> lastWaiter = std::noop_coroutine();
  while (QueuedWait* wait = first) {
    Dequeue(*wait);
    if (first) {
      wait->Resume();
    } else {
      // Of waiters A, B and C, A and B resume above and C is returned. If B cancels C, the no-op
      // handle is returned instead.
      lastWaiter = wait->Continuation();
    }
  }
  RemoveHolder();
  return lastWaiter;
}

void Answer::Drop() {
  if (failure && !seen) Log::Failure(failedIn ? "task of " + *failedIn : "task that nobody awaits", failure);
  Free();
}

void Flow::Begin() {
  older = std::exchange(newestFlow, this);
  if (older) older->newer = this;
}

std::coroutine_handle<> Flow::End() {
  (newer ? newer->older : newestFlow) = older;
  if (older) older->newer = newer;
  pins.Release();  // a handle that outlives the flow must not keep the objects alive
  const std::coroutine_handle<> next = Finish();
  // This may destroy the flow, so `next` is fetched before it.
  RemoveHolder();
  return next;
}

void Flow::Cancel() {
  if (IsDone() || cancellation != Cancellation::None) return;
  // A running flow has no wait to withdraw. It keeps this mark, and Wait::Begin then refuses the
  // next suspension, so that the wait throws instead.
  cancellation = Cancellation::Asked;
  if (Wait* pending = std::exchange(wait, nullptr)) {
    pending->Withdraw();
    coroutine.resume();
  }
}

size_t Flow::UnfinishedCount() {
  size_t count = 0;
  for (const Flow* flow = newestFlow; flow; flow = flow->older) ++count;
  return count;
}

void Flow::CancelAll() {
  // Cancel all flows before any resumes, so that none starts new work when it sees another one end.
  std::vector<Flow*> flows;
  for (Flow* flow = newestFlow; flow; flow = flow->older) {
    // The end of an earlier flow may release this one before its turn comes.
    flow->AddHolder();
    flow->cancellation = Cancellation::Asked;
    flows.push_back(flow);
  }
  for (Flow* flow : flows) {
    // Cancel ignores a flow that is already marked.
    flow->cancellation = Cancellation::None;
    flow->Cancel();
    flow->RemoveHolder();
  }
}

}  // namespace Qel
