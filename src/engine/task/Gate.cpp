/*
 * Hands a gate over in two steps: Leave moves the longest waiter into `admitted`, and AdmitWaiting
 * resumes it later.
 */
#include "engine/task/Gate.h"

namespace Qel {

std::deque<Gate::Entering*> Gate::admitted;

void Gate::AdmitWaiting() {
  while (!admitted.empty()) {
    Entering* next = admitted.front();
    admitted.pop_front();
    next->Resume();
  }
}

void Gate::Leave(Queue& queue) {
  if (queue.waiting.empty()) {
    queue.taken = false;
    return;
  }
  // `taken` stays true, so no newcomer gets in before this one resumes.
  queue.waiting.front()->hasTurn = true;
  admitted.push_back(queue.waiting.front());
  queue.waiting.pop_front();
}

Gate::Pass Gate::Entering::await_resume() {
  try {
    Wait::await_resume();
  } catch (const Cancelled&) {
    // No Pass will exist to leave the gate, so the turn is handed on here.
    if (hasTurn) Leave(*queue);
    throw;
  }
  return Pass(queue);
}

void Gate::Entering::Withdraw() { std::erase(hasTurn ? admitted : queue->waiting, this); }

}  // namespace Qel
