#pragma once

#include <deque>
#include <optional>

#include "examples/walk/Walker.h"

namespace Qel {

// Leads the Walker of its object by path to its place behind a leader.
class Follower : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  Ref<SceneObject> leader;
  Vec3 place;  // in the leader's space

 private:
  void OnStart() override { KeepSearching().EndWith(this).Ignore(); }
  Task<> KeepSearching();
  std::optional<Vec3> OwnPlace() const;
  float WayLeft() const;
  Vec3 AlongThePath() const;
  Vec3 ClearOfTheLeader(const Vec3& velocity) const;

  std::deque<Vec3> corners;  // those still ahead
  bool hasOwnPlace = true;   // else they lead to the leader
};

}  // namespace Qel
