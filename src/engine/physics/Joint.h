#pragma once

#include <memory>
#include <optional>

#include "engine/scene/SceneObject.h"

namespace Qel {

class Rigidbody;
namespace Detail {
class Link;
}

// Attaches the Rigidbody of its object to another one, at the object's origin, and limits its rotation. With only one
// free axis it is a hinge. The two bodies don't collide. The fields are read in the first step after it is enabled.
class Joint : public Component {
 public:
  Joint();
  ~Joint() override;

  void Fields(FieldVisitor& f) override;

  Ref<Rigidbody> connectedBody;
  // Degrees about its own x, y and z. The one of y and z with less room must stay within 85.
  Vec3 minAngles{-45, -45, -45};
  Vec3 maxAngles{45, 45, 45};
  // Its rotation as the connected body sees it where all angles are 0. Without one, it is the one at its start.
  std::optional<Quat> restRotation;

 protected:
  void OnEnable() override;
  void OnDisable() override;

 private:
  std::unique_ptr<Detail::Link> link;  // while it is enabled
};

}  // namespace Qel
