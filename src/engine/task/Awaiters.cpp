#include "engine/task/Awaiters.h"

#include <vector>

#include "engine/frame/Frame.h"
#include "engine/frame/Time.h"
#include "engine/task/Gate.h"

namespace Qel {

// The waits of one kind, the oldest first.
class WaitList {
 public:
  void Add(Countdown& wait) {
    wait.index = entries.size();
    entries.push_back({&wait, wait.amount});
  }
  void Remove(const Countdown& wait) { entries[wait.index].wait = nullptr; }

  // Resumes the waits that `isDue` selects. Waits that begin during the call are not checked.
  template <class IsDue>
  void Run(IsDue isDue) {
    for (size_t i = entries.size(); i-- > 0;) {
      if (entries[i].wait && isDue(entries[i].amount)) std::exchange(entries[i].wait, nullptr)->Resume();
    }
    CloseGaps();
  }

 private:
  struct Entry {
    Countdown* wait;
    double amount;
  };

  void CloseGaps() {
    size_t kept = 0;
    for (size_t i = 0; i < entries.size(); ++i) {
      if (!entries[i].wait) continue;
      if (kept != i) {
        entries[kept] = entries[i];
        entries[kept].wait->index = kept;
      }
      ++kept;
    }
    entries.resize(kept);
  }

  std::vector<Entry> entries;
};

namespace {

// Lets three frames of 0.1 s end a wait of 0.3 s, however the floats were rounded.
constexpr double TimeTolerance = 1e-6;

WaitList frameWaits;
WaitList timeWaits;
WaitList realTimeWaits;  // their `amount` is their end time
WaitList endOfFrameWaits;

void Pump() {
  Gate::AdmitWaiting();
  frameWaits.Run([](double& frames) { return --frames <= 0; });
  timeWaits.Run([delta = Time::Delta()](double& seconds) { return (seconds -= delta) <= TimeTolerance; });
  realTimeWaits.Run([now = Time::Real()](double end) { return end <= now + TimeTolerance; });
  Gate::AdmitWaiting();
}

const FramePass pump(FrameStage::Waits, "AwaiterPlayerLoop", &Pump);
const FramePass endOfFrame(FrameStage::EndOfFrame, "Waits", [] { endOfFrameWaits.Run([](double) { return true; }); });

}  // namespace

void Countdown::Enlist() { list.Add(*this); }

void Countdown::Withdraw() { list.Remove(*this); }

Countdown Awaiters::NextFrame(int frameCount) {
  if (frameCount < 1) throw std::out_of_range("frameCount");
  return {frameWaits, static_cast<double>(frameCount)};
}

Countdown Awaiters::NextTime(float time) {
  if (!(time > 0)) throw std::out_of_range("time");
  return {timeWaits, time};
}

Countdown Awaiters::Delay(double seconds) { return {realTimeWaits, Time::Real() + (seconds > 0 ? seconds : 0)}; }

Countdown Awaiters::EndOfFrame() { return {endOfFrameWaits, 0}; }

}  // namespace Qel
