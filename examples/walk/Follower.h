#pragma once

#include <deque>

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
  Vec3 Goal() const;
  float WayLeft() const;

  std::deque<Vec3> corners;  // those still ahead
};

}  // namespace Qel
