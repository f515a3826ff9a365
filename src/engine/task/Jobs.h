#pragma once

#include <functional>
#include <memory>

#include "engine/base/Recycled.h"
#include "engine/task/Source.h"

// Work for the thread pool. A job must not touch any Object, Ref, AssetRef or Task: it takes values and returns one.
namespace Qel {

enum class JobOrder {
  Any,
  OneAtATime,  // after all earlier jobs of this kind: for the disk
};

namespace Detail {

struct Job : RecycledObject {
  explicit Job(JobOrder order) : order(order) {}
  virtual ~Job() = default;
  virtual void Work() noexcept = 0;  // on the pool
  virtual void Deliver() = 0;        // on the main thread

  const JobOrder order;
  bool isFinished = false;
};

void StartJob(std::unique_ptr<Job> job);

template <class Function, class T>
struct FunctionJob final : Job {
  FunctionJob(Function function, JobOrder order) : Job(order), function(std::move(function)) {}

  void Work() noexcept override {
    try {
      if constexpr (std::is_void_v<T>) {
        function();
      } else {
        value.emplace(function());
      }
    } catch (...) {
      failure = std::current_exception();
    }
  }
  void Deliver() override {
    if (failure) {
      source.Fail(std::move(failure));
    } else if constexpr (std::is_void_v<T>) {
      source.Set();
    } else {
      source.Set(std::move(*value));
    }
  }

  Function function;
  Slot<T> value;
  std::exception_ptr failure;
  Source<T> source{nullptr};
};

}  // namespace Detail

// Runs `function` on the pool; its result arrives before the next frame, or in a later FrameStage::Poll. Under a
// stepped clock that is always in the next frame, which waits for it. A job runs to its end even if nobody waits any
// more, also at shutdown, so it must own what it uses: capture by value.
template <class Function, class T = std::invoke_result_t<Function&>>
Task<T> RunJob(Function function, JobOrder order = JobOrder::Any) {
  auto job = std::make_unique<Detail::FunctionJob<Function, T>>(std::move(function), order);
  Task<T> task = job->source.Answer();
  Detail::StartJob(std::move(job));
  return task;
}

// Waits for the next frame: delivers each result as soon as the job has finished.
void DeliverJobsFor(double seconds);

// Calls `body` for 0 ... count - 1 on all cores, and returns when all calls have.
void ParallelFor(size_t count, const std::function<void(size_t)>& body);

}  // namespace Qel
