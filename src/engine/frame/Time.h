#pragma once

#include <chrono>
#include <cstdint>

namespace Qel {

// The clocks that all code reads, in seconds. Normally they follow the system clock. In "stepped" mode they advance
// only by the time passed to Frame::Run, so the same input always produces the same run.
class Time {
 public:
  // Game time that this frame covers; inside a fixed step, that step.
  static float Delta() { return state.delta; }
  static float UnscaledDelta() { return state.unscaledDelta; }
  // Game time since the start.
  static double Now() { return state.now; }
  // Real time since the start. It never jumps, and counts while the machine sleeps.
  static double Real();
  static std::chrono::system_clock::time_point Utc();
  static int64_t FrameCount() { return state.frameCount; }

  // How fast game time runs: 0 stops it.
  static float Scale() { return state.scale; }
  static void SetScale(float scale);

  static float FixedDelta() { return state.fixedDelta; }
  static void SetFixedDelta(float seconds);
  // The fraction of the next fixed step that has already elapsed, from 0 to 1.
  static float FixedFraction() { return static_cast<float>(state.unstepped / state.fixedDelta); }

  // Switches to stepped mode and sets the date and time to `utc`. It may be called again to change the date.
  static void UseSteppedClock(std::chrono::system_clock::time_point utc);
  static bool IsStepped() { return state.stepped; }

 private:
  friend class Frame;

  struct State {
    float delta = 0;
    float frameDelta = 0;
    float unscaledDelta = 0;
    float scale = 1;
    float fixedDelta = 0.02f;
    double now = 0;
    double unstepped = 0;
    int64_t frameCount = 0;
    bool stepped = false;
    double steppedReal = 0;
    std::chrono::system_clock::time_point steppedUtcAtStart;
  };

  static void Reset() { state = {}; }
  static void BeginFrame(double realSeconds);
  // Returns true if another fixed step is due in this frame. Until it returns false, Delta() is the fixed step.
  static bool BeginFixedStep();

  static State state;
};

}  // namespace Qel
