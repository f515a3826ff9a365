#pragma once

#include <vector>

#include "battle/weapons/AutomaticFirearm.h"

namespace Qel {

struct FloatingSwordData : AutomaticFirearmData {
  // One slash: a box that moves through three poses, which are given in the sword object's space.
  struct AttackInfo : CutData {
    void Fields(FieldVisitor& f);
    // `elapsed` is a share of the duration.
    RigidPose PoseAt(float elapsed) const;

    float delay = 0;  // from the start of the slash to its hit
    Vec3 colSize;
    Vec3 startOffset, startDirection;
    Vec3 midOffset, midDirection;
    Vec3 endOffset, endDirection;
    Curve colCurve = Curve::Through({{0, 0}, {1, 1}});
  };

  void Fields(FieldVisitor& f);

  float minDistance = 0;
  float nextAttackDelay = 0;  // on top of the interval
  std::vector<AttackInfo> attacks{3};
};

// The clock of a floating sword's endless cycle of slashes. The server's sword and each replica run one.
class SlashRhythm {
 public:
  enum class Beat { None, Start, Hit };

  void Restart(const FloatingSwordData& data);
  // A slash that has started goes on to its hit, even if no other may start.
  Beat Step(const FloatingSwordData& data, float deltaTime, bool mayStart);
  void SetHitstop(float time, float speed);

  // Below 1 during a hit stop.
  float MotionSpeed() const { return hitstopTimeLeft > 0 ? hitstopSpeed : 1; }
  // The index of the latest slash.
  size_t AttackCount() const { return attackCount; }
  // The share of its path that it has covered; negative before its hit.
  float Elapsed(const FloatingSwordData& data) const;

 private:
  size_t slashCount = 0;  // of the next slash
  size_t attackCount = 0;
  float slashInterval = 0;
  float sinceHit = 0;
  bool isHitPending = false;
  float hitstopTimeLeft = 0;
  float hitstopSpeed = 1;
};

}  // namespace Qel
