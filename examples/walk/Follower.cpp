#include "examples/walk/Follower.h"

#include "engine/fields/Fields.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Rigidbody.h"
#include "engine/task/Awaiters.h"

namespace Qel {
namespace {

constexpr float SearchSeconds = 0.3f;
constexpr float CornerRadius = 0.45f;
constexpr float RestingWay = 0.7f;
constexpr float Haste = 1.6f;  // metres a second for each metre that is left
constexpr float ForesightSeconds = 0.85f;
constexpr float SameStorey = 0.8f;
constexpr float Elbowroom = 1.1f;
constexpr float Shyness = 0.5f;  // metres a second, at the edge of that

const Registered<Follower> registered;

}  // namespace

void Follower::Fields(FieldVisitor& f) {
  f("leader", leader);
  f("place", place);
}

Task<> Follower::KeepSearching() {
  while (leader) {
    const std::optional<Vec3> goal = OwnPlace();
    const Path path = co_await Navigation::FindPath(object->Position(), goal.value_or(leader->Position()));
    hasOwnPlace = goal.has_value();
    if (!path.corners.empty()) corners.assign(path.corners.begin() + 1, path.corners.end());
    co_await NextTime(SearchSeconds);
  }
}

// Where that is in a wall or over an edge, it queues up on the other side; there may be no room there either.
std::optional<Vec3> Follower::OwnPlace() const {
  const Vec3 headway = leader->Get<Rigidbody>()->velocity * ForesightSeconds;
  for (const Vec3& each : {place, Vec3(-place.x, 0, place.z - Elbowroom)}) {
    const std::optional<Vec3> point = Navigation::NearestPoint(leader->PointToWorld(each) + headway, SameStorey);
    if (point) return point;
  }
  return std::nullopt;
}

float Follower::WayLeft() const {
  float length = 0;
  for (Vec3 from = object->Position(); const Vec3& corner : corners) {
    length += glm::distance(std::exchange(from, corner), corner);
  }
  return length;
}

void Follower::FrameStep() {
  while (!corners.empty() && glm::distance(corners.front(), object->Position()) < CornerRadius) corners.pop_front();
  object->Get<Walker>()->wantedVelocity = ClearOfTheLeader(AlongThePath());
}

Vec3 Follower::AlongThePath() const {
  const float way = WayLeft();
  if (way < RestingWay + (hasOwnPlace ? 0 : Elbowroom)) return {};
  const Vec3 direction = Normalized(ProjectOnPlane(corners.front() - object->Position(), Axis::Up));
  return direction * std::min(way * Haste, Walker::TopSpeed);
}

// It goes round the leader, and steps aside before it is shoved.
Vec3 Follower::ClearOfTheLeader(const Vec3& velocity) const {
  if (!leader) return velocity;
  const Vec3 offset = object->Position() - leader->Position();
  const float intrusion = Elbowroom - glm::length(offset);
  if (intrusion <= 0) return velocity;
  const Vec3 away = Normalized(ProjectOnPlane(offset, Axis::Up));
  return velocity + away * std::max(0.0f, Walker::TopSpeed * intrusion + Shyness - glm::dot(velocity, away));
}

}  // namespace Qel
