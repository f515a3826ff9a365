#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// Stands beside a walker's animator, whose clip tells it when the shot falls, and hits what the walker gazes at.
class Gun : public Component {
 public:
  void Fields(FieldVisitor& f) override;

 private:
  void OnShot();
};

}  // namespace Qel
