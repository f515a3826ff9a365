#pragma once

#include <optional>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

// The places of a stage where a player can vault, slide, climb or must crouch, and the surfaces that push players.
namespace Qel {

class Collider;
class CollisionChecker;

// A trigger around an obstacle. Its forward axis crosses the obstacle, which can be taken from both sides.
class StageGimmickBase : public Component {
 public:
  enum class Kind { Climb, Crouch, GetOverLong, GetOverShort, SlidingLong, SlidingShort };

  void Fields(FieldVisitor& f) override;

  // For a player whose body `other` is in the trigger and who faces `playerDirection`: the obstacle's normal towards
  // the player if the player heads across it. Empty for one who has passed it or comes at too flat an angle.
  std::optional<Vec3> ApproachedWallNormal(const Collider& other, const Vec3& playerDirection) const;

  const Kind kind;
  Ref<CollisionChecker> collision;

 protected:
  explicit StageGimmickBase(Kind kind) : kind(kind) {}
};

// A wall whose top a player can reach.
class StageGimmickClimb : public StageGimmickBase {
 public:
  StageGimmickClimb() : StageGimmickBase(Kind::Climb) {}
};

// The ground behind low cover: a player who stands still here crouches.
class StageGimmickCrouch : public StageGimmickBase {
 public:
  StageGimmickCrouch() : StageGimmickBase(Kind::Crouch) {}
};

// The run-up to a low obstacle: a dashing player vaults from here.
class StageGimmickGetOverLong : public StageGimmickBase {
 public:
  StageGimmickGetOverLong() : StageGimmickBase(Kind::GetOverLong) {}
};

// The ground right beside a low obstacle: a walking player vaults from here.
class StageGimmickGetOverShort : public StageGimmickBase {
 public:
  StageGimmickGetOverShort() : StageGimmickBase(Kind::GetOverShort) {}
};

// The run-up to a low passage: a dashing player slides from here.
class StageGimmickSlidingLong : public StageGimmickBase {
 public:
  StageGimmickSlidingLong() : StageGimmickBase(Kind::SlidingLong) {}
};

// The ground right beside a low passage: a walking player slides from here.
class StageGimmickSlidingShort : public StageGimmickBase {
 public:
  StageGimmickSlidingShort() : StageGimmickBase(Kind::SlidingShort) {}
};

// Marks an invisible collider at the edge of the stage. A wall effect shows where a player bumps into it.
class StageInvisibleWall : public Component {};

// A surface that nobody may stay on: it pushes the local player away from its object's position.
class BeltConveyor : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  // The velocity that it adds to a player who stands on it.
  Vec3 PushAt(const Vec3& playerPosition) const;

  Ref<Collider> collider;  // the one on the same object, unless another is set
  float force = 1;

 protected:
  void OnCreate() override;
};

}  // namespace Qel
