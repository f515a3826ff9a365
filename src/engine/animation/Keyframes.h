#pragma once

#include <optional>
#include <vector>

#include "engine/base/Ease.h"
#include "engine/base/Json.h"
#include "engine/base/Math.h"

namespace Qel {

// A value over time, as a clip's file has it: keys, `[[time, value], [time, value, "Out"], ...]`, or one value for
// each frame, `{"frames": [value, ...]}`. Numbers, vectors and colours are blended; anything else is switched.
class Keyframes {
 public:
  enum class Meaning { Plain, Rotation };

  Keyframes() = default;
  // Throws JsonError.
  Keyframes(const Json& json, float frameRate, Meaning meaning = Meaning::Plain);

  // One number fills all four lanes. A rotation is (x, y, z, w), of about length 1.
  Vec4 At(float seconds) const { return times.empty() ? BetweenFrames(seconds) : BetweenKeys(seconds); }

  bool IsSwitched() const { return !switched.empty(); }
  const Json& SwitchedAt(float seconds) const;
  // How many numbers a value has in the file.
  int LaneCount() const { return laneCount; }
  float EndTime() const;

 private:
  void ReadFrames(const Json::Array& frames);
  void ReadKeys(const Json::Array& keys);
  void Append(const Json& value);

  Vec4 BetweenFrames(float seconds) const {
    const float frame = std::max(0.0f, seconds * frameRate);
    if (frame >= static_cast<float>(values.size() - 1)) return values.back();
    const auto before = static_cast<size_t>(frame);
    return values[before] + (values[before + 1] - values[before]) * (frame - static_cast<float>(before));
  }
  Vec4 BetweenKeys(float seconds) const;

  std::vector<Vec4> values{Vec4()};
  std::vector<float> times;                // empty: the values are frames
  std::vector<std::optional<Ease>> eases;  // of the way to each key; none for a step
  std::vector<Json> switched;              // in place of the values
  float frameRate = 1;
  int laneCount = 1;
  Meaning meaning = Meaning::Plain;
};

inline Vec4 ToLanes(const Quat& rotation) { return {rotation.x, rotation.y, rotation.z, rotation.w}; }
inline Quat RotationFromLanes(const Vec4& lanes) { return glm::normalize(Quat(lanes.w, lanes.x, lanes.y, lanes.z)); }

}  // namespace Qel
