/*
 * Keeps the game's clocks in one shared state. BeginFrame scales the real seconds it is given and
 * adds them to game time and to `unstepped`, the time not yet simulated. BeginFixedStep, repeated
 * until it returns false, then pays `unstepped` off one step at a time. In stepped mode, Real and
 * Utc read the sum of the seconds passed in, not the system's clocks.
 */
#include "engine/frame/Time.h"

#include <algorithm>
#include <ctime>
#include <stdexcept>

namespace Qel {
namespace {

// After a stall the game continues where it was, instead of trying to catch up.
constexpr double LongestFrame = 1.0 / 3;
// Sixty frames of 1/60 s must contain fifty steps of 1/50 s, although neither is exact as a float.
constexpr double StepTolerance = 1e-6;

double SecondsSinceBoot() {
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

std::chrono::system_clock::duration ToDuration(double seconds) {
  return std::chrono::round<std::chrono::system_clock::duration>(std::chrono::duration<double>(seconds));
}

const double processStart = SecondsSinceBoot();

}  // namespace

Time::State Time::state;

double Time::Real() { return state.stepped ? state.steppedReal : SecondsSinceBoot() - processStart; }

std::chrono::system_clock::time_point Time::Utc() {
  return state.stepped ? state.steppedUtcAtStart + ToDuration(state.steppedReal) : std::chrono::system_clock::now();
}

void Time::SetScale(float scale) {
  // Negated, so that NaN, for which both comparisons are false, throws too.
  if (!(scale >= 0 && scale <= 100)) throw std::out_of_range("the time scale must be between 0 and 100");
  state.scale = scale;
}

void Time::SetFixedDelta(float seconds) {
  if (!(seconds >= 0.001f)) throw std::out_of_range("the fixed step must be a millisecond or more");
  state.fixedDelta = seconds;
}

void Time::UseSteppedClock(std::chrono::system_clock::time_point utc) {
  state.stepped = true;
  // Takes off the real time already counted, so Utc() gives `utc` now and runs on from there.
  state.steppedUtcAtStart = utc - ToDuration(state.steppedReal);
}

void Time::BeginFrame(double realSeconds) {
  ++state.frameCount;
  state.steppedReal += realSeconds;
  state.unscaledDelta = static_cast<float>(realSeconds);
  // At scale 1, a stall of 2 s counts as 1/3 s on the system clock, but in full in stepped mode.
  const double gameSeconds = (state.stepped ? realSeconds : std::min(realSeconds, LongestFrame)) * state.scale;
  state.delta = state.frameDelta = static_cast<float>(gameSeconds);
  state.now += gameSeconds;
  state.unstepped += gameSeconds;
}

bool Time::BeginFixedStep() {
  const bool due = state.unstepped + StepTolerance >= state.fixedDelta;
  // The tolerance can let a step begin a microsecond early; the clamp keeps that from leaving a
  // negative remainder.
  if (due) state.unstepped = std::max(0.0, state.unstepped - state.fixedDelta);
  state.delta = due ? state.fixedDelta : state.frameDelta;
  return due;
}

}  // namespace Qel
