#pragma once

#include <deque>
#include <memory>

#include "engine/task/Task.h"

namespace Qel {

// A mutex for tasks, first come first served: `const auto pass = co_await gate.Enter();` The next task resumes in
// FrameStage::Waits, never inside the task that leaves.
class Gate {
  class Entering;
  struct Queue {
    bool taken = false;
    std::deque<Entering*> waiting;
  };

 public:
  // Holds the gate for as long as it lives.
  class [[nodiscard]] Pass {
   public:
    explicit Pass(std::shared_ptr<Queue> queue) : queue(std::move(queue)) {}
    Pass(Pass&&) = default;
    ~Pass() {
      if (queue) Leave(*queue);
    }

   private:
    std::shared_ptr<Queue> queue;
  };

  Entering Enter();
  bool IsTaken() const { return queue->taken; }

  // Resumes those whose turn has come. The frame calls it.
  static void AdmitWaiting();

 private:
  static void Leave(Queue& queue);

  static std::deque<Entering*> admitted;
  const std::shared_ptr<Queue> queue = std::make_shared<Queue>();  // shared, as a pass may outlive the gate
};

class [[nodiscard]] Gate::Entering final : public Wait {
 public:
  explicit Entering(std::shared_ptr<Queue> queue) : queue(std::move(queue)) {}

  bool await_ready() { return !std::exchange(queue->taken, true); }
  Pass await_resume();

 private:
  friend class Gate;
  void Enlist() override { queue->waiting.push_back(this); }
  void Withdraw() override;

  const std::shared_ptr<Queue> queue;
  bool hasTurn = false;
};

inline Gate::Entering Gate::Enter() { return Entering(queue); }

}  // namespace Qel
