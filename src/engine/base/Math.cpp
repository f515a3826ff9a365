/*
 * Implements the vector, angle, rotation, colour and box helpers on top of GLM, without state of
 * its own. Normalized turns a vector too short to have a direction into exactly zero; AngleAxis,
 * LookRotation and FromToRotation test for that zero and return a usable rotation instead of NaN.
 */
#include "engine/base/Math.h"

#include <limits>

namespace Qel {
namespace {

// Compared with squared lengths, so vectors up to 1e-5 long count as zero.
constexpr float TinySquare = 1e-10f;

Vec3 AnyPerpendicular(const Vec3& unit) {
  // Crosses with an axis that is not nearly parallel to `unit`, as the product would otherwise be
  // too short to normalise.
  return glm::normalize(glm::cross(std::abs(unit.y) < 0.9f ? Axis::Up : Axis::Forward, unit));
}

}  // namespace

Quat Lerp(const Quat& from, const Quat& to, float factor) {
  factor = Clamp01(factor);
  // q and -q are the same rotation. A negative dot product means the long way round, so `to` is
  // negated.
  return glm::normalize(from * (1 - factor) + to * (glm::dot(from, to) < 0 ? -factor : factor));
}

Quat Slerp(const Quat& from, const Quat& to, float factor) {
  return glm::normalize(glm::slerp(from, to, Clamp01(factor)));
}

float DeltaAngle(float from, float to) {
  // From 350 to 10, -340 wraps to 20. From 10 to 350, 340 exceeds 180 and becomes -20.
  const float turn = Repeat(to - from, 360);
  return turn > 180 ? turn - 360 : turn;
}

float MoveTowards(float from, float to, float maxStep) {
  return std::abs(to - from) <= maxStep ? to : from + (to > from ? maxStep : -maxStep);
}

Vec3 MoveTowards(const Vec3& from, const Vec3& to, float maxStep) {
  const float distance = glm::distance(from, to);
  return distance <= maxStep || distance == 0 ? to : from + (to - from) * (maxStep / distance);
}

// Uses the exact solution of the spring's motion, not small steps, so long frames do not make it
// unstable. The lower limit on the time keeps the division finite when `smoothSeconds` is 0.
float SmoothDamp(float from, float to, float& velocity, float smoothSeconds, float deltaSeconds) {
  const float frequency = 2 / std::max(smoothSeconds, 1e-4f);
  const float decay = std::exp(-frequency * deltaSeconds);
  const float offset = from - to;
  const float drift = (velocity + frequency * offset) * deltaSeconds;
  velocity = (velocity - frequency * drift) * decay;
  return to + (offset + drift) * decay;
}

bool Approximately(float a, float b) {
  const float tolerance = 1e-6f * std::max(std::abs(a), std::abs(b));
  // The tolerance is relative. Its tiny minimum lets 0 equal 0 despite the strict comparison.
  return std::abs(a - b) < std::max(tolerance, 8 * std::numeric_limits<float>::denorm_min());
}

bool Approximately(const Vec3& a, const Vec3& b) { return SquaredLength(a - b) < TinySquare; }

Vec2 Normalized(const Vec2& v) { return SquaredLength(v) > TinySquare ? glm::normalize(v) : Vec2(); }
Vec3 Normalized(const Vec3& v) { return SquaredLength(v) > TinySquare ? glm::normalize(v) : Vec3(); }

Vec3 ProjectOnPlane(const Vec3& v, const Vec3& normal) {
  // A zero normal gives a zero `unit`, and `v` comes back unchanged.
  const Vec3 unit = Normalized(normal);
  return v - unit * glm::dot(v, unit);
}

float Angle(const Vec3& from, const Vec3& to) {
  const float sine = glm::length(glm::cross(from, to));
  const float cosine = glm::dot(from, to);
  // Both terms carry the product of the two lengths, so the inputs need not be normalised. atan2
  // stays accurate near 0 and 180 degrees, where acos does not.
  return sine == 0 && cosine == 0 ? 0 : Degrees(std::atan2(sine, cosine));
}

float SignedAngle(const Vec3& from, const Vec3& to, const Vec3& axis) {
  return glm::dot(axis, glm::cross(from, to)) < 0 ? -Angle(from, to) : Angle(from, to);
}

Quat FromEuler(const Vec3& degrees) {
  return AngleAxis(degrees.y, Axis::Up) * AngleAxis(degrees.x, Axis::Right) * AngleAxis(degrees.z, Axis::Forward);
}

Vec3 ToEuler(const Quat& rotation) {
  const Mat3 axes = glm::mat3_cast(rotation);
  const Vec3 &right = axes[0], &up = axes[1], &forward = axes[2];
  const float level = std::hypot(forward.x, forward.z);
  const float pitch = std::atan2(-forward.y, level);
  // When looking straight up or down, yaw and roll turn about the same axis. Report all of it as yaw.
  const bool upright = level < 1e-4f;
  const float yaw = upright ? std::atan2(-right.z, right.x) : std::atan2(forward.x, forward.z);
  const float roll = upright ? 0 : std::atan2(right.y, up.y);
  const auto wrap = [](float radians) {
    const float degrees = Repeat(Degrees(radians), 360);
    // A tiny negative angle wraps to just below 360 and is reported as 0.
    return degrees > 359.9999f ? 0 : degrees;
  };
  return {wrap(pitch), wrap(yaw), wrap(roll)};
}

Quat AngleAxis(float degrees, const Vec3& axis) {
  const Vec3 unit = Normalized(axis);
  return unit == Vec3() ? Quat() : glm::angleAxis(Radians(degrees), unit);
}

Quat LookRotation(const Vec3& forward, const Vec3& up) {
  const Vec3 z = Normalized(forward);
  if (z == Vec3()) return {};
  const Vec3 x = Normalized(glm::cross(up, z));
  // `forward` is parallel to `up`, or `up` is zero, so roll is undefined: take the direct turn.
  if (x == Vec3()) return FromToRotation(Axis::Forward, z);
  return glm::quat_cast(Mat3(x, glm::cross(z, x), z));
}

Quat FromToRotation(const Vec3& from, const Vec3& to) {
  const Vec3 a = Normalized(from), b = Normalized(to);
  if (a == Vec3() || b == Vec3()) return {};
  const float cosine = glm::dot(a, b);
  // For opposite vectors the sum and the cross product below both vanish, and any perpendicular
  // axis serves for the half turn.
  if (cosine < -0.999999f) return AngleAxis(180, AnyPerpendicular(a));
  // Normalising this halves the angle: at 90 degrees, w = 1 and a cross product of length 1 become
  // 0.707 each, the cosine and sine of 45 degrees.
  return glm::normalize(Quat(1 + cosine, glm::cross(a, b)));
}

float Angle(const Quat& from, const Quat& to) {
  const Quat turn = glm::conjugate(from) * to;
  // abs treats q and -q alike, which keeps the result within 0 to 180.
  return Degrees(2 * std::atan2(glm::length(Vec3(turn.x, turn.y, turn.z)), std::abs(turn.w)));
}

Quat RotateTowards(const Quat& from, const Quat& to, float maxDegrees) {
  const float angle = Angle(from, to);
  return angle <= maxDegrees || angle == 0 ? to : Slerp(from, to, maxDegrees / angle);
}

Mat4 Compose(const Vec3& position, const Quat& rotation, const Vec3& scale) {
  const Mat3 axes = glm::mat3_cast(rotation);
  return {Vec4(axes[0] * scale.x, 0), Vec4(axes[1] * scale.y, 0), Vec4(axes[2] * scale.z, 0), Vec4(position, 1)};
}

Vec4 Color::ToLinear() const {
  const auto linear = [](float c) { return c <= 0.04045f ? c / 12.92f : std::pow((c + 0.055f) / 1.055f, 2.4f); };
  return {linear(r), linear(g), linear(b), a};
}

Bounds Bounds::Transformed(const Mat4& matrix) const {
  // With absolute values the contributions of the three half sizes add up instead of cancelling.
  // Extents (1, 1, 1) turned by 45 degrees about y become about (1.41, 1, 1.41).
  const Mat3 reach(glm::abs(Vec3(matrix[0])), glm::abs(Vec3(matrix[1])), glm::abs(Vec3(matrix[2])));
  return {TransformPoint(matrix, center), reach * extents};
}

}  // namespace Qel
