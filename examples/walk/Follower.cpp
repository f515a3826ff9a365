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

const Registered<Follower> registered;

}  // namespace

void Follower::Fields(FieldVisitor& f) {
  f("leader", leader);
  f("place", place);
}

Task<> Follower::KeepSearching() {
  while (leader) {
    const Path path = co_await Navigation::FindPath(object->Position(), Goal());
    if (!path.corners.empty()) corners.assign(path.corners.begin() + 1, path.corners.end());
    co_await NextTime(SearchSeconds);
  }
}

// Where its place is in a wall or over an edge, the leader's own will do.
Vec3 Follower::Goal() const {
  const Vec3 soon = leader->PointToWorld(place) + leader->Get<Rigidbody>()->velocity * ForesightSeconds;
  return Navigation::NearestPoint(soon, SameStorey).value_or(leader->Position());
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
  Walker& walker = *object->Get<Walker>();
  const float way = WayLeft();
  if (way < RestingWay) {
    walker.wantedVelocity = {};
    return;
  }
  const Vec3 direction = Normalized(ProjectOnPlane(corners.front() - object->Position(), Axis::Up));
  walker.wantedVelocity = direction * std::min(way * Haste, Walker::DashSpeed);
}

}  // namespace Qel
