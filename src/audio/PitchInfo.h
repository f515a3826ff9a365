#pragma once

namespace Qel {

class FieldVisitor;

// The pitch that a motion's sound event asks for. With the default values, the sound's record decides.
struct PitchInfo {
  void Fields(FieldVisitor& f);
  float LowerBound() const { return pitch + minOffset; }
  float UpperBound() const { return pitch + maxOffset; }

  float pitch = 1;
  bool isRandom = false;
  float minOffset = 0;
  float maxOffset = 0;
};

}  // namespace Qel
