#include "engine/task/Jobs.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <vector>

#include <oneapi/tbb/parallel_for.h>

#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

using Detail::Job;

// Threads that sleep until there is work; each job wakes one. oneTBB's threads would all wake and then spin for a
// while, which a battle's path searches would cause in most frames.
class Pool {
 public:
  Pool() {
    // The other half of the cores is for the frame: a software renderer needs them while a battle still loads.
    const unsigned count = std::max(std::thread::hardware_concurrency() / 2, 2u);
    for (unsigned i = 0; i < count; ++i) std::thread(&Pool::Serve, this).detach();
  }

  void Start(std::unique_ptr<Job> job) {
    {
      const std::lock_guard lock(mutex);
      waiting.push_back(job.get());
    }
    undelivered.push_back(std::move(job));
    hasWork.notify_one();
  }

  // Delivers in start order. Jobs that are started during the delivery wait for the next call.
  void Deliver(bool waitForAll) {
    for (size_t i = 0, count = undelivered.size(); i < count; ++i) {
      if (!IsFinished(*undelivered[i], waitForAll)) continue;
      const std::unique_ptr<Job> job = std::move(undelivered[i]);
      job->Deliver();
    }
    std::erase(undelivered, nullptr);
  }

  void DeliverFor(std::chrono::duration<double> time) {
    const auto end = std::chrono::steady_clock::now() + time;
    const auto isAnyFinished = [this] { return std::ranges::any_of(undelivered, &Job::isFinished); };
    std::unique_lock lock(mutex);
    while (std::chrono::steady_clock::now() < end && hasFinished.wait_until(lock, end, isAnyFinished)) {
      lock.unlock();
      Deliver(/*waitForAll=*/false);
      lock.lock();
    }
  }

 private:
  bool IsFinished(const Job& job, bool waits) {
    std::unique_lock lock(mutex);
    if (waits) hasFinished.wait(lock, [&job] { return job.isFinished; });
    return job.isFinished;
  }

  void Serve() {
    std::unique_lock lock(mutex);
    for (;;) {
      auto next = waiting.end();
      hasWork.wait(lock, [&] { return (next = FindStartable()) != waiting.end(); });
      Job& job = **next;
      waiting.erase(next);
      const bool isInLine = job.order == JobOrder::OneAtATime;
      isLineBusy |= isInLine;

      lock.unlock();
      job.Work();
      lock.lock();
      if (isInLine) isLineBusy = false;
      job.isFinished = true;  // the main thread may delete it as soon as the lock is free
      hasFinished.notify_one();
    }
  }

  std::vector<Job*>::iterator FindStartable() {
    return std::ranges::find_if(waiting, [this](const Job* job) { return job->order == JobOrder::Any || !isLineBusy; });
  }

  std::vector<std::unique_ptr<Job>> undelivered;  // the main thread's

  std::mutex mutex;  // for all below, and for the jobs' `isFinished`
  std::condition_variable hasWork;
  std::condition_variable hasFinished;
  std::vector<Job*> waiting;
  bool isLineBusy = false;  // with a job that runs one at a time
};

// Never destroyed: a pool thread may still be exiting when the program ends.
Pool& ThePool() {
  static auto* pool = new Pool;
  return *pool;
}

constexpr int First = -100;
const FramePass delivering(FrameStage::Poll, "Jobs", [] { ThePool().Deliver(Time::IsStepped()); }, First);
const FramePass finishing(
    FrameStage::Shutdown, "Jobs", [] { ThePool().Deliver(/*waitForAll=*/true); }, ShutdownOrder::Tasks + 1);

}  // namespace

void Detail::StartJob(std::unique_ptr<Job> job) { ThePool().Start(std::move(job)); }

void DeliverJobsFor(double seconds) { ThePool().DeliverFor(std::chrono::duration<double>(seconds)); }

void ParallelFor(size_t count, const std::function<void(size_t)>& body) { tbb::parallel_for(size_t{0}, count, body); }

}  // namespace Qel
