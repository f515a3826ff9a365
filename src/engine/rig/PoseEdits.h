#pragma once

#include <vector>

#include "engine/object/Service.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

// What solvers do to bones after the animation. It is undone just before the next frame's animators, so that nothing
// adds up on a bone that no clip writes; a bone that something else has posed meanwhile stays as it is.
class PoseEdits : public Service<PoseEdits> {
 public:
  // Turns a bone about its own position, by a rotation in the world.
  void Turn(SceneObject& bone, const Quat& turn) { SetRotation(bone, turn * bone.Rotation()); }
  void SetRotation(SceneObject& bone, const Quat& rotation);
  void Move(SceneObject& bone, const Vec3& way);

  void Undo();

 private:
  template <class T>
  struct Edit {
    Ref<SceneObject> bone;
    T before;
    T after;
  };

  std::vector<Edit<Quat>> rotations;
  std::vector<Edit<Vec3>> positions;
};

}  // namespace Qel
