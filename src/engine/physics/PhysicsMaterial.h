#pragma once

#include "engine/object/Asset.h"

namespace Qel {

class FieldVisitor;

// What a surface does to whatever touches it: a .physmat file, which colliders share. Its Name() tells the surface.
class PhysicsMaterial : public Asset {
 public:
  // If two materials have different modes, the one that comes later in this list is used.
  enum class Combine { Average, Minimum, Multiply, Maximum };

  struct Surface {
    // Returns the combined values for a contact between the two surfaces.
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
