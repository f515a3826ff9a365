#pragma once

#include <algorithm>
#include <cmath>
#include <numbers>

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

// Axes are left-handed: x right, y up, z forward. Lengths are metres and angles degrees. Positive yaw turns forward
// towards right, positive pitch looks down. `a * b` applies b first. The algebra is GLM's; vectors start as zero,
// rotations and matrices as the identity.
namespace Qel {

using Vec2 = glm::vec2;
using Vec3 = glm::vec3;
using Vec4 = glm::vec4;
using Vec2Int = glm::ivec2;
using Quat = glm::quat;  // GLM's constructor takes w first
using Mat3 = glm::mat3;
using Mat4 = glm::mat4;  // indexed [column][row]

namespace Axis {
inline constexpr Vec3 Right{1, 0, 0};
inline constexpr Vec3 Up{0, 1, 0};
inline constexpr Vec3 Forward{0, 0, 1};
}  // namespace Axis

inline constexpr float Pi = std::numbers::pi_v<float>;
constexpr float Radians(float degrees) { return degrees * (Pi / 180); }
constexpr float Degrees(float radians) { return radians * (180 / Pi); }

constexpr float Clamp01(float value) { return std::clamp(value, 0.0f, 1.0f); }

// Interpolates linearly; the factor is clamped to 0 ... 1.
template <class T>
constexpr T Lerp(const T& from, const T& to, float factor) {
  return from + (to - from) * Clamp01(factor);
}
Quat Lerp(const Quat& from, const Quat& to, float factor);  // the short way round, normalised
Quat Slerp(const Quat& from, const Quat& to, float factor);
// Where `value` lies between the two, from 0 to 1; 0 if they are the same.
constexpr float InverseLerp(float from, float to, float value) {
  return from == to ? 0 : Clamp01((value - from) / (to - from));
}

// Wraps into 0 ... length.
inline float Repeat(float value, float length) {
  return std::clamp(value - std::floor(value / length) * length, 0.0f, length);
}
// The shortest turn between two angles, in (-180, 180].
float DeltaAngle(float from, float to);
inline float LerpAngle(float from, float to, float factor) { return from + DeltaAngle(from, to) * Clamp01(factor); }

float MoveTowards(float from, float to, float maxStep);
Vec3 MoveTowards(const Vec3& from, const Vec3& to, float maxStep);
// Follows `to` like a critically damped spring that arrives in about `smoothSeconds`. The caller keeps `velocity`.
float SmoothDamp(float from, float to, float& velocity, float smoothSeconds, float deltaSeconds);

bool Approximately(float a, float b);
bool Approximately(const Vec3& a, const Vec3& b);
inline bool IsFinite(const Vec3& v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); }

inline float SquaredLength(const Vec2& v) { return glm::dot(v, v); }
inline float SquaredLength(const Vec3& v) { return glm::dot(v, v); }
// Zero stays zero, where glm::normalize gives NaN.
Vec2 Normalized(const Vec2& v);
Vec3 Normalized(const Vec3& v);
Vec3 ProjectOnPlane(const Vec3& v, const Vec3& normal);
float Angle(const Vec3& from, const Vec3& to);
float SignedAngle(const Vec3& from, const Vec3& to, const Vec3& axis);

// (pitch, yaw, roll): turns about z, then x, then y.
Quat FromEuler(const Vec3& degrees);
// Each angle in 0 ... 360.
Vec3 ToEuler(const Quat& rotation);
Quat AngleAxis(float degrees, const Vec3& axis);
// Turns the forward axis to `forward`; the identity for a zero vector.
Quat LookRotation(const Vec3& forward, const Vec3& up = Axis::Up);
Quat FromToRotation(const Vec3& from, const Vec3& to);
float Angle(const Quat& from, const Quat& to);
Quat RotateTowards(const Quat& from, const Quat& to, float maxDegrees);

// Scales, then rotates, then moves.
Mat4 Compose(const Vec3& position, const Quat& rotation, const Vec3& scale);
inline Vec3 TransformPoint(const Mat4& matrix, const Vec3& point) { return matrix * Vec4(point, 1); }
inline Vec3 TransformVector(const Mat4& matrix, const Vec3& vector) { return matrix * Vec4(vector, 0); }

// A colour in sRGB with straight (not premultiplied) alpha. The renderer converts it to linear.
struct Color {
  float r = 1, g = 1, b = 1, a = 1;

  static constexpr Color Hex(uint32_t rgb, float alpha = 1) {
    return {((rgb >> 16) & 255) / 255.0f, ((rgb >> 8) & 255) / 255.0f, (rgb & 255) / 255.0f, alpha};
  }
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  Vec4 ToLinear() const;

  constexpr Color operator+(const Color& o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
  constexpr Color operator-(const Color& o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
  constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
  constexpr Color operator*(float factor) const { return {r * factor, g * factor, b * factor, a * factor}; }
  bool operator==(const Color&) const = default;
};

// (x, y) is the lower left corner.
struct Rect {
  float x = 0, y = 0, width = 0, height = 0;

  static Rect MinMax(const Vec2& min, const Vec2& max) { return {min.x, min.y, max.x - min.x, max.y - min.y}; }
  Vec2 Min() const { return {x, y}; }
  Vec2 Max() const { return {x + width, y + height}; }
  Vec2 Size() const { return {width, height}; }
  Vec2 Center() const { return Min() + Size() * 0.5f; }
  bool Contains(const Vec2& p) const { return p.x >= x && p.y >= y && p.x < x + width && p.y < y + height; }
  bool operator==(const Rect&) const = default;
};

// An axis-aligned bounding box.
struct Bounds {
  Vec3 center;
  Vec3 extents;  // half its size

  static Bounds MinMax(const Vec3& min, const Vec3& max) { return {(min + max) * 0.5f, (max - min) * 0.5f}; }
  Vec3 Min() const { return center - extents; }
  Vec3 Max() const { return center + extents; }
  Vec3 Size() const { return extents * 2.0f; }
  bool Contains(const Vec3& point) const { return glm::all(glm::lessThanEqual(glm::abs(point - center), extents)); }
  // 0 inside the box.
  float DistanceTo(const Vec3& point) const { return glm::length(glm::max(glm::abs(point - center) - extents, 0.0f)); }
  void Encapsulate(const Vec3& point) { *this = MinMax(glm::min(Min(), point), glm::max(Max(), point)); }
  // The box around this one after it was moved by `matrix`.
  Bounds Transformed(const Mat4& matrix) const;
  bool operator==(const Bounds&) const = default;
};

struct Ray {
  Vec3 origin;
  Vec3 direction = Axis::Forward;  // of length 1

  Vec3 At(float distance) const { return origin + direction * distance; }
};

// The points p with dot(normal, p) + distance = 0.
struct Plane {
  Vec3 normal = Axis::Up;
  float distance = 0;

  // Positive on the side that the normal points to.
  float DistanceTo(const Vec3& point) const { return glm::dot(normal, point) + distance; }
};

}  // namespace Qel
