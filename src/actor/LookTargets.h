#pragma once

#include "actor/Actor.h"

namespace Qel {

class PlayerShared;
class TreasureChestShared;

// Chooses what a player on a client looks at. In this order: the last auto-aim target, a dying team mate, the nearest
// enemy, a treasure chest, the way ahead. It keeps a target a little beyond the distance at which it picks one, so that
// the head doesn't flick to and fro. An ActorPlayer owns it.
class LookTargets {
 public:
  struct Choice {
    Actor::LookAtReason reason = Actor::LookAtReason::None;
    Vec3 position;
  };
  // In metres.
  struct Reach {
    float checkDistance = 0;  // a target is picked within this
    float looseness = 0;      // and kept this much further
  };

  void Fields(FieldVisitor& f);
  // `looker` is in a battle that has a client.
  Choice GetLookTarget(const PlayerShared& looker);

  float autoAimLooseness = 3;  // beyond the weapon's range
  Reach dyingFriendReach{15, 3};
  Reach enemyReach{15, 3};
  Reach treasureChestReach{8, 2};
  bool lookAtIKNeedRayCheck = false;  // a target is picked only if nothing stands between

 private:
  void FollowAutoAim(const PlayerShared& looker);
  template <class Target, class List, class Suits>
  bool Follow(Ref<Target>& remembered, const List& candidates, const Vec3& from, Reach reach, Suits suits) const;

  Ref<PlayerShared> lookAtTargetLastAutoAimTarget;
  Ref<PlayerShared> lookAtTargetDyingFriend;
  Ref<PlayerShared> lookAtTargetNearestEnemy;
  Ref<TreasureChestShared> lookAtTargetNearestTreasureChest;
};

}  // namespace Qel
