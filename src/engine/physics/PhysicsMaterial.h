#pragma once

#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;

// What a surface does to whatever touches it: a .physmat file, which colliders share. Its Name() tells the surface.
class PhysicsMaterial : public Asset {
 public:
  // Where two materials disagree, the later of these wins.
  enum class Combine { Average, Minimum, Multiply, Maximum };

  struct Surface {
    // The values that hold between the two.
    Surface Against(const Surface& other) const;

    float friction = 0.6f;
    float bounciness = 0;
    Combine frictionCombine = Combine::Average;
    Combine bounceCombine = Combine::Average;
  };

  void Fields(FieldVisitor& f);

  Surface surface;
};

}  // namespace Qel
