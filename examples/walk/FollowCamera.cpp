#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "engine/physics/Colliders.h"
#include "engine/physics/Physics.h"

namespace Qel {
namespace {

constexpr float Height = 1.75f;
constexpr float Pitch = 15;
constexpr float Distance = 6;
constexpr float Eagerness = 7;
constexpr float LeashLength = 3.5f;
constexpr float RetreatSpeed = 4;

// Less than a body keeps from a wall, also a lying one: a cast doesn't see what it starts in.
constexpr float Clearance = 0.14f;
constexpr float WantedRoom = 3;
constexpr float NearestDistance = 1.5f;
constexpr float ProbeDegrees = 10;
constexpr float SwingQuickness = 4;

// Awnings and the crowns of trees have no colliders, but they all lie near a tall wall.
constexpr float DuckedRise = 2;
constexpr float TallHeight = 5.5f;
constexpr float TallDistance = 4.5f;
constexpr float DuckQuickness = 5;

}  // namespace

// Trails its target as if on a leash, so it swings behind whoever walks away from it. A wall at its back brings it
// nearer, then swings it aside, and meanwhile lifts it over the target's head. Beside houses it keeps low.
class FollowCamera : public Component {
 public:
  void Fields(FieldVisitor& f) override { f("target", target); }

  void LateStep() override {
    const Vec3 before = pivot;
    const Vec3 lag = (pivot - WantedPivot()) * std::exp(-Eagerness * Time::Delta());
    pivot = WantedPivot() + Normalized(lag) * Room({WantedPivot(), lag}, glm::length(lag));
    yaw += Degrees(glm::dot(pivot - before, FromEuler({0, yaw, 0}) * Axis::Right) / LeashLength);
    yaw += DegreesToMoreRoom() * (1 - std::exp(-SwingQuickness * Time::Delta()));
    rise = Lerp(IsNearAHouse() ? DuckedRise : Pitch, rise, std::exp(-DuckQuickness * Time::Delta()));

    const Ray back = Backwards(yaw);
    distance = std::min(Room(back, Distance), distance + RetreatSpeed * Time::Delta());
    const float lift = std::sqrt(std::max(0.0f, NearestDistance * NearestDistance - distance * distance));
    const float pitch = Lerp(Pitch, 90.0f, Degrees(std::atan2(lift, distance)) / 90);
    object->SetPose(back.At(distance) + Axis::Up * lift, FromEuler({pitch, yaw, 0}));
  }

 private:
  void OnStart() override { pivot = WantedPivot(); }
  Vec3 WantedPivot() const { return target->Position() + Axis::Up * Height; }
  QueryFilter Walls() const { return {LayerMask::Of(Layers::Default), *object}; }
  Ray Backwards(float atYaw) const { return {pivot, FromEuler({rise, atYaw, 0}) * -Axis::Forward}; }

  // Fences and posts don't count: one sees past them, and the picture would jump at every lamp.
  float Room(const Ray& ray, float reach) const {
    RaycastHit buffer[4];
    for (const RaycastHit& hit : Physics::SphereCastAll(ray, Clearance, reach, Walls(), buffer)) {
      const bool isPost = dynamic_cast<const CapsuleCollider*>(hit.collider.Get());
      if (!isPost && hit.distance > 0) return hit.distance;
    }
    return reach;
  }

  bool IsNearAHouse() const {
    const Vec3 above{object->Position().x, pivot.y + TallHeight, object->Position().z};
    Ref<Collider> found[1];
    return !Physics::OverlapSphere(above, TallDistance, Walls(), found).empty();
  }

  float DegreesToMoreRoom() const {
    for (float degrees = 0; degrees < 180; degrees += ProbeDegrees) {
      for (const float turn : {degrees, -degrees}) {
        if (Room(Backwards(yaw + turn), WantedRoom) == WantedRoom) return turn;
      }
    }
    return 0;
  }

  Ref<SceneObject> target;
  Vec3 pivot;
  float yaw = 0;
  float rise = Pitch;  // degrees from the pivot up to the camera
  float distance = Distance;
};

const Registered<FollowCamera> registeredCamera;

}  // namespace Qel
