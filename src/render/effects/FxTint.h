#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Qel {

// Gives a whole effect one colour, so that a template derives from a base effect in one line. It colours the particle
// systems that have no colours of their own, the white stops of lines and trails, and the meshes and projectors whose
// shader has a _TintColor.
class FxTint : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Color color;

 private:
  void OnCreate() override;
};

}  // namespace Qel
