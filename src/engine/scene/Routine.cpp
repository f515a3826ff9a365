/*
 * Advances the coroutines of components once a frame. Start steps a routine at once and keeps it
 * only if it has not ended; StepAll goes on with it from the next frame, and DropEnded frees it in
 * the destruction stage. A step first asks the promise whether a wait still holds and resumes the
 * coroutine only if none does.
 */
#include "engine/scene/Routine.h"

#include <vector>

#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/object/Service.h"
#include "engine/scene/SceneObject.h"
#include "engine/task/Source.h"

namespace Qel {

bool Routine::Step() {
  Promise& promise = coroutine.promise();
  if (promise.IsHeld()) return true;
  coroutine.resume();
  if (promise.failure) std::rethrow_exception(promise.failure);
  return !coroutine.done();
}

std::suspend_always Routine::Promise::yield_value(Routine routine) {
  // The inner routine runs to its first yield at once. If it ends there, nothing is kept, but the
  // outer one still waits for its next step.
  if (routine.Step()) nested = std::make_unique<Routine>(std::move(routine));
  return {};
}

bool Routine::Promise::IsHeld() {
  constexpr float Tolerance = 1e-6f;
  // 0.5 seconds at 0.2 a frame leave 0.3, 0.1 and then -0.1, which ends the wait in the third
  // frame. The tolerance keeps a rounding rest from costing another frame.
  if (secondsLeft > Tolerance && (secondsLeft -= Time::Delta()) > Tolerance) return true;
  if (condition && !condition()) return true;
  if (nested && nested->Step()) return true;
  condition = nullptr;
  nested = nullptr;
  return false;
}

// The routines that components run, in the order of their start.
class RoutineRunner : public Service<RoutineRunner> {
 public:
  Task<> Start(Component& owner, Routine routine, WhileInactive whileInactive) {
    auto run = std::make_unique<Run>(std::move(routine), &owner, Source<>(&owner), whileInactive, owner.activation,
                                     Time::FrameCount());
    Task<> task = run->ended.Answer();
    Advance(*run);
    if (!task.IsDone()) runs.push_back(std::move(run));
    return task;
  }

  void StepAll() {
    // A step may start routines and grow the list, hence the index. The Run itself stays at its
    // address.
    for (size_t i = 0; i < runs.size(); ++i) {
      if (runs[i]->startFrame != Time::FrameCount()) Advance(*runs[i]);
    }
  }

  void DropEnded() {
    for (size_t i = 0; i < runs.size(); ++i) {
      // Destroying its locals may start another routine.
      if (runs[i]->ended.IsDone()) std::exchange(runs[i], nullptr).reset();
    }
    std::erase(runs, nullptr);
  }

 private:
  struct Run {
    Routine routine;
    Ref<Component> owner;
    Source<> ended;
    WhileInactive whileInactive;
    uint64_t activation;  // the owner's activation count at the start; a change means that it was inactive meanwhile
    int64_t startFrame;
  };

  static void Advance(Run& run) {
    if (run.ended.IsDone()) return;
    const bool isActive = run.owner->object->IsActive();
    // The count catches an owner that was switched off and on again between two steps. Without
    // Stop, an inactive owner only pauses the routine.
    if (run.whileInactive == WhileInactive::Stop && (!isActive || run.owner->activation != run.activation)) {
      return run.ended.Answer().Cancel();
    }
    try {
      if (isActive && !run.routine.Step()) run.ended.Set();
    } catch (...) {
      run.ended.Fail(std::current_exception());
    }
  }

  std::vector<std::unique_ptr<Run>> runs;
};

Task<> Component::Run(Routine routine, WhileInactive whileInactive) {
  return RoutineRunner::I()->Start(*this, std::move(routine), whileInactive);
}

namespace {

const FramePass stepping(FrameStage::Routines, "Routines", PassOf(&RoutineRunner::StepAll));
const FramePass dropping(FrameStage::Destruction, "Routines", PassOf(&RoutineRunner::DropEnded), 1);

}  // namespace
}  // namespace Qel
