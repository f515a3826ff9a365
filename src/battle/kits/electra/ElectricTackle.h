#pragma once

#include "battle/kits/common/ChargedAction.h"

// Electra's gang action: she rushes as far as she has aimed, and hits everyone in her way. The rush is one push, which
// the state's brake uses up over exactly that distance.
namespace Qel {

struct ElectricTackleData : ChargedActionData {
  void Fields(FieldVisitor& f);

  float maxDistance = 0;
  float minDistance = 0;
  float stopSpeed = 0;      // below it, the rush is over
  float endMotionRate = 0;  // the share of the closing clip that must play
  float hitInterval = 0;
  float attackRange = 0;   // in front of the body
  float attackRadius = 0;  // to each side
  HitData hit;
};

}  // namespace Qel
