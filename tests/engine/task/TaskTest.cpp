/*
 * Checks the order in which coroutines resume, how cancellation and failures travel between them,
 * and how jobs from other threads arrive. Most tests start tasks, run a few frames of chosen
 * length, and compare the letters that the tasks have left in one shared string. A '~' there shows
 * that a coroutine's locals were destroyed. Frames run only when a test asks for them, so whatever
 * is seen without one happened within the call itself.
 */
#include <atomic>
#include <thread>

#include "engine/frame/Time.h"
#include "engine/task/Combine.h"
#include "engine/task/Gate.h"
#include "engine/task/Jobs.h"
#include "engine/task/Task.h"
#include "tests/support/EngineTest.h"

namespace Qel {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Global, so that coroutines and destructors can still write to it when the locals of a test are
// gone. The fixture empties it before each test.
std::string trace;

// Leaves a mark when its scope ends.
struct Marker {
  ~Marker() { trace += "~"; }
};

class TaskTest : public EngineTest {
 protected:
  TaskTest() { trace.clear(); }
};

// The mark is taken by value, because the coroutine's frame then holds its own copy. A reference
// could dangle after the first wait.
Task<> MarkAfter(int frames, std::string mark) {
  co_await NextFrame(frames);
  trace += mark;
}

// A negative value asks for a failure, which comes after the wait and carries the number as its
// message.
Task<int> ValueAfter(int frames, int value) {
  co_await NextFrame(frames);
  if (value < 0) throw std::runtime_error(std::to_string(value));
  co_return value;
}

// The loop has no way out, so a '~' can only come from the coroutine being ended from outside.
Task<> WaitForEver() {
  const Marker marker;
  for (;;) co_await NextFrame();
}

TEST_F(TaskTest, FrameWaitsResumeNewestFirstAndBeforeTimeWaits) {
  // The closure is gone at the end of this statement while the coroutine goes on. It therefore
  // captures nothing, and the other coroutine lambdas here take what they need as parameters.
  []() -> Task<> {
    co_await NextTime(0.05f);
    trace += "t";
  }()
              .Ignore();
  for (const char* mark : {"A", "B", "C"}) MarkAfter(1, mark).Ignore();
  MarkAfter(2, "d").Ignore();
  // One frame of 0.1 s satisfies both the waits for one frame and the time wait of 0.05 s. The
  // latter began first but comes last.
  RunFrames(1, 0.1);
  EXPECT_EQ(trace, "CBAt");
  RunFrames();
  EXPECT_EQ(trace, "CBAtd");
}

TEST_F(TaskTest, ATimeWaitBegunByAFrameWaitCountsInTheSamePass) {
  []() -> Task<> {
    co_await NextFrame();
    // Begins within the frame of 0.1 s and counts that whole frame, so 0.05 s are already over.
    // The frame wait after it has to wait for a new frame.
    co_await NextTime(0.05f);
    trace += "t";
    co_await NextFrame();
    trace += "f";
  }()
              .Ignore();
  RunFrames(1, 0.1);
  EXPECT_EQ(trace, "t");
}

TEST_F(TaskTest, StoppedGameTimeHoldsOnlyGameTimeWaits) {
  Time::SetScale(0);
  const Task<> gameTime = []() -> Task<> { co_await NextTime(0.3f); }();
  const Task<> realTime = []() -> Task<> { co_await Delay(0.3); }();
  // Two frames make 0.2 s of the 0.3 s in real time, and the third completes them. Game time has
  // gained nothing by then and needs three more frames once its scale is 1.
  RunFrames(2, 0.1);
  EXPECT_FALSE(realTime.IsDone());
  RunFrames(1, 0.1);
  EXPECT_TRUE(realTime.IsDone());
  EXPECT_FALSE(gameTime.IsDone());
  Time::SetScale(1);
  RunFrames(3, 0.1);
  EXPECT_TRUE(gameTime.IsDone());
  // A wait of zero is refused by the call itself, before anything is awaited.
  EXPECT_THROW((void)NextFrame(0), std::out_of_range);
  EXPECT_THROW((void)NextTime(0), std::out_of_range);
}

TEST_F(TaskTest, SeveralAwaitOneTaskInTheOrderInWhichTheyCame) {
  const auto user = [](Task<std::string> shared, std::string name) -> Task<> {
    const std::string value = co_await shared;
    trace += name + value;
  };
  Source<std::string> source(nullptr);
  for (const char* name : {"1", "2", "3"}) user(source.Answer(), name).Ignore();
  // Resumes the waiters within the call: no frame runs in this test. The second Set is refused and
  // changes nothing.
  EXPECT_TRUE(source.Set("v"));
  EXPECT_FALSE(source.Set("late"));
  user(source.Answer(), "4").Ignore();
  EXPECT_EQ(trace, "1v2v3v4v");
}

struct Worker : Object {
  // Touches a member after the destruction, so the running task has to keep the object's memory.
  Task<> Work() {
    co_await NextFrame(3);
    trace += IsAlive() ? "alive" : "destroyed";
    ++count;
    throw std::runtime_error("broke");
  }
  Task<int> Ask() { co_return co_await answer.Answer(); }

  int count = 0;
  Source<int> answer{this};
};

TEST_F(TaskTest, OutlivesItsObjectAndLogsAFailureThatNobodySees) {
  const size_t before = Lifetime::ObjectCount();
  // The owner is a temporary, so the object is destroyed at the end of this line, while its task
  // still has three frames to wait.
  MakeOwn<Worker>()->Work().Ignore();
  RunFrames(2);
  EXPECT_EQ(Lifetime::ObjectCount(), before + 1);
  RunFrames();
  EXPECT_EQ(trace, "destroyed");
  EXPECT_EQ(Lifetime::ObjectCount(), before);
  EXPECT_THAT(TakeErrors(), ElementsAre("task of Worker: broke"));
}

TEST_F(TaskTest, AnOwnersDestructionAnswersWhoWaitsAndEndsItsLoops) {
  Own<Worker> worker = MakeOwn<Worker>();
  const Task<int> asking = worker->Ask();
  WaitForEver().EndWith(worker.Get()).Ignore();
  worker.Reset();
  EXPECT_EQ(trace, "~");
  EXPECT_THROW(asking.Result(), Cancelled);
  // The source still exists here but has no answer. Result does not wait for one, it throws.
  EXPECT_THROW(Source<>(nullptr).Answer().Result(), std::logic_error);
}

TEST_F(TaskTest, CancellationReachesWhatOnlyItWaitedFor) {
  const auto outer = [](Task<> inner) -> Task<> { co_await std::move(inner); };
  // Nobody else holds the inner tasks, so the cancellation passes through All to both of them.
  const Task<> alone = outer(All(WaitForEver(), WaitForEver()));
  alone.Cancel();
  EXPECT_EQ(trace, "~~");

  // The test holds this task too, so it goes on when its other waiter is cancelled.
  const Task<> shared = MarkAfter(1, "shared");
  outer(shared).Cancel();
  RunFrames();
  EXPECT_EQ(trace, "~~shared");
}

TEST_F(TaskTest, EndWithDoesNotShieldATaskFromItsAwaiter) {
  const Task<> outer = [](Object* owner) -> Task<> { co_await WaitForEver().EndWith(owner); }(listener.Get());
  outer.Cancel();
  EXPECT_EQ(trace, "~");
}

TEST_F(TaskTest, ACancelledWaiterStopsASourceOnlyIfThatKnowsHow) {
  const auto waiter = [](Task<> answer) -> Task<> { co_await std::move(answer); };
  Source<> lasting(nullptr);
  Source<> request(nullptr);
  // Without such a handler a source stays open for later askers, as the lasting one does.
  request.OnCancel([] { trace += "stopped"; });
  for (const Source<>* source : {&lasting, &request}) {
    const Task<> waiting = waiter(source->Answer());
    waiting.Cancel();
  }
  EXPECT_FALSE(lasting.IsDone());
  EXPECT_TRUE(request.IsDone());
  EXPECT_EQ(trace, "stopped");
}

TEST_F(TaskTest, ATaskCancelledWhileItRunsEndsAtItsNextWait) {
  Own<Object> owner = MakeOwn<Object>();
  const Task<> task = [](Borrowed<Own<Object>> owner) -> Task<> {
    co_await NextFrame();
    // Cancels the very coroutine that is running. It cannot be torn down in the middle of a step,
    // so it ends at the next wait and not 100 frames later.
    owner->Reset();
    co_await NextFrame(100);
  }({owner})
                                                             .EndWith(owner.Get());
  RunFrames();
  EXPECT_THROW(task.Result(), Cancelled);
}

TEST_F(TaskTest, AllWaitsForEveryoneAndFailsAsTheFirstInTheList) {
  // The results keep the order of the list, although the 8 is ready a frame before the 7.
  EXPECT_THAT(Await(All(std::vector{ValueAfter(2, 7), ValueAfter(1, 8)})), ElementsAre(7, 8));
  // The -2 is thrown in the first frame and the -1 in the second, yet the -1 stands first in the
  // list and is reported. The mark shows that All also waited for the third frame.
  const Task<> all = All(ValueAfter(2, -1), ValueAfter(1, -2), MarkAfter(3, "last"));
  EXPECT_THAT([&] { Await(all); }, testing::ThrowsMessage<std::runtime_error>("-1"));
  EXPECT_EQ(trace, "last");
}

TEST_F(TaskTest, TimeoutCancelsTheWorkAndIsNoCancellation) {
  EXPECT_EQ(Await(WithTimeout(OnSuccess(ValueAfter(2, 7), [](int value) { return 2 * value; }), 1)), 14);
  const Task<> limited = WithTimeout(WaitForEver(), 1);
  EXPECT_THROW(Await(limited), TimedOut);
  EXPECT_EQ(trace, "~");
}

TEST_F(TaskTest, TheGateAdmitsInOrderWhateverFailsOrIsCancelled) {
  Gate gate;
  const auto pass = [](Borrowed<Gate> gate, std::string name) -> Task<> {
    // Holds the gate until the coroutine's frame is gone, be it by return, exception or
    // cancellation.
    const auto held = co_await gate->Enter();
    trace += name;
    co_await NextFrame();
    trace += name;
    if (name == "b") throw std::runtime_error("b");
  };
  std::vector<Task<>> tasks;
  for (const char* name : {"a", "b", "c", "d"}) tasks.push_back(pass({gate}, name));
  // This is "c", still queued behind "a", so it leaves no letter and must not block "d".
  tasks[2].Cancel();
  EXPECT_THROW(Await(All(tasks)), std::runtime_error);
  EXPECT_EQ(trace, "aabbdd");

  const Task<> first = pass({gate}, "e");
  const Task<> second = pass({gate}, "f");
  first.Cancel();  // it is now the second's turn, but that has not resumed yet
  second.Cancel();
  EXPECT_FALSE(gate.IsTaken());
}

TEST_F(TaskTest, LongChainsNeedNoStack) {
  Task<> chain = MarkAfter(1, "");
  // Resuming or freeing these tasks one inside the other would nest a hundred thousand calls.
  for (int i = 0; i < 100'000; ++i)
    chain = [](Task<> before) -> Task<> { co_await std::move(before); }(std::move(chain));
  RunFrames();
  EXPECT_TRUE(chain.IsDone());
}

TEST_F(TaskTest, JobsRunElsewhereAndArriveInTheNextFrame) {
  const Task<std::thread::id> slow = RunJob([] {
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    return std::this_thread::get_id();
  });
  const Task<> failing = RunJob([] { throw std::runtime_error("job"); });
  // Holds even if the failing job has already run, because results are handed over in a frame.
  EXPECT_FALSE(slow.IsDone() || failing.IsDone());
  RunFrames();
  EXPECT_NE(slow.Result(), std::this_thread::get_id());
  EXPECT_THAT([&] { failing.Result(); }, testing::ThrowsMessage<std::runtime_error>(HasSubstr("job")));
}

// Each job starts after the result of the one before has arrived. It takes a copy of the sum and
// so never touches the coroutine's frame from another thread.
Task<int> CountInJobs(int count) {
  int sum = 0;
  while (sum < count) sum = co_await RunJob([sum] { return sum + 1; });
  co_return sum;
}

TEST_F(TaskTest, AChainOfJobsEndsWithinTheWaitForAFrame) {
  const Task<int> chain = CountInJobs(20);
  // The bound on attempts turns a chain that hangs into a failed test.
  for (int attempt = 0; attempt < 1000 && !chain.IsDone(); ++attempt) DeliverJobsFor(0.01);
  EXPECT_EQ(chain.Result(), 20);
}

TEST_F(TaskTest, JobsOfTheLineRunOneAfterTheOtherWhileOthersGoOn) {
  constexpr int Count = 50;
  const auto order = std::make_shared<std::vector<int>>();  // only safe if no two of them run at once
  const auto others = std::make_shared<std::atomic<int>>(0);
  for (int i = 0; i < Count; ++i) {
    RunJob([order, i] { order->push_back(i); }, JobOrder::OneAtATime).Ignore();
    RunJob([others] { ++*others; }).Ignore();
  }
  RunFrames();
  EXPECT_EQ(*others, Count);
  EXPECT_EQ(std::ssize(*order), Count);
  EXPECT_TRUE(std::ranges::is_sorted(*order));
}

TEST_F(TaskTest, ShutdownEndsEveryTask) {
  WaitForEver().Ignore();
  Restart();
  EXPECT_EQ(trace, "~");
}

}  // namespace
}  // namespace Qel
