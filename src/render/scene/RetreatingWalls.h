#pragma once

#include "engine/base/Recycled.h"
#include "engine/scene/Component.h"

namespace Qel {

struct CameraWallAvoidance;
class MeshRenderer;

// Moves buildings back from the main camera where a wall leaves it too little room behind whom it follows, or hides the
// side of the picture: so it neither comes too close to them nor looks into a house. Only the picture changes, since a
// stage's colliders are objects of their own, and the shadow on the street stays where it is. Only FixedScenery is
// moved.
class RetreatingWalls : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

 private:
  // A wall that the camera has passed, or is about to.
  struct Wall {
    Vec3 point;
    Vec3 normal;
    float depth = 0;  // metres to move it back
  };
  struct Building {
    Ref<MeshRenderer> renderer;
    Bounds bounds;  // at home, in the world
    Vec3 home;      // its own local position
    Vec3 shift;     // from there, in the world
  };

  void OnDisable() override;
  void FindWallsBehind(const Vec3& eye, const Vec3& goal, const CameraWallAvoidance& avoidance);
  void FindWallsBeside(const Vec3& eye, const Vec3& goal, const CameraWallAvoidance& avoidance);
  void BringHome() const;
  void Retreat(const Vec3& eye);
  Vec3 ShiftOf(const Bounds& home, const Vec3& eye) const;
  void TakeAlongWhatHangsOnThem();
  void Move(MeshRenderer& renderer, const Bounds& bounds, Vec3 shift);
  void LeaveShadowsAtHome() const;

  float minRadius = 6;      // metres: SeeThrough has what is smaller
  float maxRadius = 60;     // what is larger is the ground or the skyline
  float fullDistance = 6;   // buildings this near to the camera go all the way,
  float zeroDistance = 16;  // and those from here on stay
  float returnSpeed = 8;    // metres a second
  float sideRoom = 1.4f;    // metres to each side of whom the camera follows that no wall before them may hide

  RecycledVector<Wall> walls;
  RecycledVector<Building> buildings;  // those that are not at home
};

}  // namespace Qel
