#include "engine/task/Jobs.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include <oneapi/tbb/parallel_for.h>

#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"

namespace Qel {
namespace {

// A running job. The pool shares ownership, because it still touches `finished` after the main thread may have moved
// on.
struct StartedJob {
  void Work() {
    job->Work();
    finished = true;
    finished.notify_one();
  }

  std::unique_ptr<Detail::Job> job;
  std::atomic<bool> finished = false;
};

// Threads that sleep until there is work; each job wakes one. oneTBB's threads would all wake and then spin for a
// while, which a battle's path searches would cause in most frames.
class Workers {
 public:
  Workers() {
    const unsigned count = std::max(std::thread::hardware_concurrency(), 3u) - 1;
    for (unsigned i = 0; i < count; ++i) std::thread(&Workers::Serve, this).detach();
  }

  void Enqueue(std::function<void()> work) {
    {
      const std::lock_guard lock(mutex);
      waiting.push_back(std::move(work));
    }
    hasWork.notify_one();
  }

 private:
  void Serve() {
    for (;;) Take()();
  }

  std::function<void()> Take() {
    std::unique_lock lock(mutex);
    hasWork.wait(lock, [this] { return !waiting.empty(); });
    std::function<void()> next = std::move(waiting.front());
    waiting.pop_front();
    return next;
  }

  std::mutex mutex;
  std::condition_variable hasWork;
  std::deque<std::function<void()>> waiting;
};

// The threads and the jobs that have not been delivered.
class Pool {
 public:
  void Start(std::unique_ptr<Detail::Job> job, JobOrder order) {
    const auto started = undelivered.emplace_back(std::make_shared<StartedJob>(std::move(job)));
    if (order == JobOrder::Any) {
      workers.Enqueue([started] { started->Work(); });
      return;
    }
    const std::lock_guard lock(lineMutex);
    line.push_back(started);
    if (line.size() == 1) workers.Enqueue([this] { WorkOffLine(); });
  }

  // Delivers in start order. Jobs that are started during the delivery wait for the next call.
  void Deliver(bool waitForAll) {
    for (size_t i = 0, count = undelivered.size(); i < count; ++i) {
      if (waitForAll) undelivered[i]->finished.wait(false);
      if (!undelivered[i]->finished) continue;
      const auto job = std::move(undelivered[i]->job);
      undelivered[i] = nullptr;
      job->Deliver();
    }
    std::erase(undelivered, nullptr);
  }

 private:
  void WorkOffLine() {
    std::unique_lock lock(lineMutex);
    while (!line.empty()) {
      const auto next = line.front();
      lock.unlock();
      next->Work();
      lock.lock();
      line.pop_front();
    }
  }

  Workers workers;
  std::vector<std::shared_ptr<StartedJob>> undelivered;
  std::mutex lineMutex;
  std::deque<std::shared_ptr<StartedJob>> line;  // the first is being worked on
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

void Detail::StartJob(std::unique_ptr<Job> job, JobOrder order) { ThePool().Start(std::move(job), order); }

void ParallelFor(size_t count, const std::function<void(size_t)>& body) { tbb::parallel_for(size_t{0}, count, body); }

}  // namespace Qel
