/*
 * Parses an animated value from JSON and samples it at a time. Numbers, colours and short arrays
 * of numbers become four lanes that can be blended; other values are kept as JSON and switched.
 * Frames leave the list of times empty, which is how sampling tells them from keys. Rotations in
 * frames become quaternions on reading, those in keys only after blending.
 */
#include "engine/animation/Keyframes.h"

#include "engine/fields/Fields.h"

namespace Qel {
namespace {

// An empty result stands for a step: the value holds until the key is reached.
std::optional<Ease> EaseFromJson(const Json& name) {
  if (name.AsText() == "Step") return std::nullopt;
  const std::optional<Ease> ease = EnumNamed<Ease>(name.AsText());
  if (!ease) throw JsonError("there is no ease '" + name.AsText() + "'");
  return ease;
}

float FiniteNumber(const Json& json) {
  const float number = json.AsFloat();
  if (!std::isfinite(number)) throw JsonError("the number is out of range");
  return number;
}

}  // namespace

Keyframes::Keyframes(const Json& json, float frameRate, Meaning meaning) : frameRate(frameRate), meaning(meaning) {
  values.clear();
  if (json.IsObject()) {
    ReadFrames(json.At("frames").AsArray());
  } else {
    ReadKeys(json.AsArray());
  }
  // Exactly one of the two lists may be filled; this refuses both an empty track and a mixture.
  if (values.empty() == switched.empty()) throw JsonError("expected one or more values of one kind");
  // Blank lanes, one for each key, keep At within bounds on a switched track.
  if (IsSwitched()) values.resize(switched.size());
}

void Keyframes::ReadFrames(const Json::Array& frames) {
  for (const Json& frame : frames) Append(frame);
  if (IsSwitched()) throw JsonError("frames hold numbers; write keys for anything else");
  if (meaning != Meaning::Rotation) return;
  Vec4 previous;
  for (Vec4& value : values) {
    value = ToLanes(FromEuler(value));
    // A quaternion and its negative are the same rotation. Keeping neighbours on the same side
    // makes the straight blend between frames take the short way.
    if (glm::dot(value, previous) < 0) value = -value;
    previous = value;
  }
}

void Keyframes::ReadKeys(const Json::Array& keys) {
  for (const Json& key : keys) {
    const Json::Array& parts = key.AsArray();
    if (parts.size() != 2 && parts.size() != 3) throw JsonError("a key is [time, value] or [time, value, ease]");
    times.push_back(FiniteNumber(parts[0]));
    Append(parts[1]);
    eases.push_back(parts.size() == 3 ? EaseFromJson(parts[2]) : Ease::Linear);
  }
  // Sampling searches the times by bisection. Equal times are allowed and make a jump, as the last
  // of them wins.
  if (!std::ranges::is_sorted(times)) throw JsonError("the keys are not in the order of their times");
}

void Keyframes::Append(const Json& value) {
  const auto isNumber = [](const Json& json) { return json.IsNumber(); };
  if (value.IsNumber()) {
    values.emplace_back(FiniteNumber(value));
  } else if (value.IsText() && value.AsText().starts_with('#')) {
    const Color color = ValueFromJson<Color>(value);
    values.emplace_back(color.r, color.g, color.b, color.a);
    laneCount = 4;
  } else if (value.IsArray() && value.AsArray().size() <= 4 && std::ranges::all_of(value.AsArray(), isNumber)) {
    // Lanes that the file leaves out stay 0, and the fourth 1: [1, 2] becomes (1, 2, 0, 1).
    Vec4& lanes = values.emplace_back(0, 0, 0, 1);
    laneCount = 0;
    for (const Json& number : value.AsArray()) lanes[laneCount++] = FiniteNumber(number);
  } else {
    switched.push_back(value);
  }
}

// Keys of a rotation stay angles, so that a turn of more than half a circle needs no keys in between.
Vec4 Keyframes::BetweenKeys(float seconds) const {
  // The first key after `seconds`. Its ease governs the way to it: with 10 at 0 s and 20 at 2 s, a
  // linear ease gives 12.5 at 0.5 s. Before the first key and after the last, the nearest value
  // holds.
  const size_t next = std::ranges::upper_bound(times, seconds) - times.begin();
  Vec4 value = next == 0 ? values.front() : values[next - 1];
  if (next > 0 && next < times.size() && eases[next]) {
    value += (values[next] - value) * Eased(*eases[next], InverseLerp(times[next - 1], times[next], seconds));
  }
  return meaning == Meaning::Rotation ? ToLanes(FromEuler(value)) : value;
}

const Json& Keyframes::SwitchedAt(float seconds) const {
  const size_t next = std::ranges::upper_bound(times, seconds) - times.begin();
  return switched[next == 0 ? 0 : next - 1];
}

float Keyframes::EndTime() const {
  // The first frame is at 0, so 31 frames at 30 per second end at 1 s.
  return times.empty() ? static_cast<float>(values.size() - 1) / frameRate : times.back();
}

}  // namespace Qel
