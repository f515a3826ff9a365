#pragma once

#include "engine/task/Task.h"

namespace Qel {

class WaitList;

// A wait that the frame counts down, in frames or in seconds.
class [[nodiscard]] Countdown final : public Wait {
 public:
  Countdown(WaitList& list, double amount) : list(list), amount(amount) {}

 private:
  friend class WaitList;
  void Enlist() override;
  void Withdraw() override;

  WaitList& list;
  const double amount;
  size_t index = 0;  // in the list
};

// These waits always suspend. All except EndOfFrame resume in FrameStage::Waits, in the order in which they are
// declared here. Among waits of one kind, the newest resumes first.
inline namespace Awaiters {

// Throws std::out_of_range below 1.
Countdown NextFrame(int frameCount = 1);
// In game time. Throws std::out_of_range unless `time` is above 0.
Countdown NextTime(float time);
// In real time, which goes on while game time stands still.
Countdown Delay(double seconds);
// When this frame's picture is complete.
Countdown EndOfFrame();

}  // namespace Awaiters
}  // namespace Qel
