#pragma once

namespace Qel {

// The pitch of a sound that a motion event plays: fixed, or drawn from a range about it.
struct PitchInfo {
  void Fields(auto& f) {
    f("pitch", pitch);
    f("isRandom", isRandom);
    f("minOffset", minOffset);
    f("maxOffset", maxOffset);
  }
  float LowerBound() const { return pitch + minOffset; }
  float UpperBound() const { return pitch + maxOffset; }

  float pitch = 1;
  bool isRandom = false;
  float minOffset = 0;
  float maxOffset = 0;
};

}  // namespace Qel
