#pragma once

#include <memory>
#include <optional>

#include "engine/scene/SceneObject.h"

namespace Qel {

class Rigidbody;
namespace Detail {
class Link;
}

// Hangs the Rigidbody of its object on another, at the object's origin, and limits how far it turns there: a hinge
// if only one angle has room. The two don't collide. Its fields count when it first takes a step after being enabled.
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
