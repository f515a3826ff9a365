#pragma once

#include <string>
#include <vector>

#include "engine/base/Recycled.h"
#include "engine/physics/ColliderShape.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class Rigidbody;

// Lets the skeleton below its object fall limp: from Begin to End, jointed bodies stand in for some of its bones, and
// the bones follow them, over whatever animation and IK have done. The skeleton is in its rest pose at creation.
class Ragdoll : public Component {
 public:
  // A capsule from one bone on. It hangs on the nearest limb above it, which comes earlier in the list.
  struct Limb {
    void Fields(FieldVisitor& f);

    std::string bone;
    std::string endBone;  // where it ends; without one, `reach` says so
    Vec3 reach;           // this and the angles are in the bone's own axes
    float radius = 0.08f;
    float mass = 5;
    Vec3 minAngles{-30, -30, -30};
    Vec3 maxAngles{30, 30, 30};
  };

  void Fields(FieldVisitor& f) override;

  // From the pose that the bones have now, at full weight.
  void Begin(const Vec3& velocity);
  void End();
  bool IsLimp() const { return static_cast<bool>(bodies); }
  // Empty unless it is limp and has such a limb.
  Ref<Rigidbody> BodyOf(std::string_view bone) const;
  // Holds the limbs where they lie, for getting up by a falling weight.
  void Freeze();

  std::vector<Limb> limbs;
  std::string layer = "Default";  // of the bodies
  float weight = 1;               // 0 leaves the bones to the animation

  // Its pass in FrameStage::InverseKinematics, after the solvers'.
  void PoseBones();

 protected:
  void OnCreate() override;
  void OnDisable() override { End(); }

 private:
  struct Part {
    Limb limb;
    Ref<SceneObject> bone;
    Quat restRotation;  // of the bone, in the world as it was at creation
    Vec3 reach;
    Ref<Rigidbody> body;
  };

  void MakeBody(Part& part);
  const Part* PartAbove(const Part& part) const;
  RecycledVector<RigidPose> LimpLocalPoses() const;

  std::vector<Part> parts;
  Ref<SceneObject> bodies;  // a root of its own, so that the object may move meanwhile
};

}  // namespace Qel
