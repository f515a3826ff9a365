#include "battle/player/roles/TravelAllowance.h"

#include <algorithm>

namespace Qel {

namespace {

// The two sides don't begin a move in the same frame. This is also how far a cheat can leap at any time.
constexpr float Reserve = 3;
// A figure that has fallen behind a runner catches up by this. A cheat is faster than the others by as much.
constexpr float CatchUpRate = 1.02f;

// Some frames have no physics step, and others one that is longer than the frame. Without this, a runner would earn the
// stick's way in the first and the server's in the others, which is 15 % too much.
constexpr float LongestPhysicsStep = 0.04f;

// Updates come 20 times a second. Whoever isn't heard of for longer may be running all the time.
constexpr float UsualGap = 0.25f;
constexpr float RunningSpeed = 8;
constexpr float MostReach = 24;  // three seconds of that
// The late reports come within a moment, but not in one frame. What they leave over must not be saved for a leap.
constexpr float ExtraFade = 5;  // a second

// One wall is 3 m high. Two would lead to roofs on which nobody can be hit.
constexpr float MostClimb = 3.3f;

constexpr float LongestJumpDelay = 3;

}  // namespace

void TravelAllowance::Earn(const Frame& frame) {
  if (silence == 0) own = std::min(own, Reserve);  // what the last reports have left over
  // The other late reports of a stall come in the next frames.
  if (frame.isHeard && silence > UsualGap) {
    extra += std::max(own - Reserve, 0.0f);
    own = std::min(own, Reserve);
  }
  silence = frame.isHeard ? 0 : silence + frame.seconds;

  const float walked = frame.topSpeed * CatchUpRate * frame.seconds;
  lead = std::max(lead + frame.moved - walked, -LongestPhysicsStep * frame.topSpeed);
  const float earned = walked + std::max(lead, 0.0f);
  lead = std::min(lead, 0.0f);
  own = std::min(own + earned, MostReach);

  const float run = RunningSpeed * frame.seconds;
  if (silence > UsualGap) {
    extra += std::max(run - earned, 0.0f);
  } else {
    extra += std::max(frame.moved - run, 0.0f) - ExtraFade * frame.seconds;
  }
  extra = std::clamp(extra, 0.0f, MostReach - own);
  if (frame.isOnGround) climb = std::min(climb + earned, MostClimb);
  if ((jumpTime -= frame.seconds) <= 0) jump = 0;
}

void TravelAllowance::Fill() {
  own = Reserve;
  extra = MostReach - Reserve;
  climb = MostClimb;
}

void TravelAllowance::AllowJump(float distance) {
  jump = std::max(jump, distance + Reserve);
  jumpTime = LongestJumpDelay;
  climb = MostClimb;
}

void TravelAllowance::Pay(float distance, float rise) {
  own -= distance;
  if (own < 0) extra = std::max(extra + own, 0.0f);
  own = std::max(own, 0.0f);
  if (rise > 0) climb = std::max(climb - rise, 0.0f);
}

void TravelAllowance::PayJump(float distance, float rise) {
  jump -= distance;
  Pay(0, rise);
}

}  // namespace Qel
