#pragma once

#include <functional>
#include <vector>

#include "battle/attack/AttackParam.h"
#include "battle/attack/AttackShape.h"
#include "core/StepOrder.h"
#include "engine/scene/Component.h"

namespace Qel {

class BoxCollider;
class CapsuleCollider;
class Collider;
class ConeCollider;
class IAttackTarget;
class InstancePool;
class StateBattle;

// An attack volume: it carries one attack for a short time, and hits each target that comes within its shape, the
// nearest first. Only the server has them. Whoever attacks keeps them in a pool:
//
//   const Ref<AttackServer> volume = AttackServer::Take(*bulletPool, battle, muzzle, rotation, attack);
//   volume->SetShapeSphere(muzzle, radius);
//   volume->SetDuration(0.1f);
class AttackServer : public Component {
 public:
  static constexpr int StepOrder = StepPlace::Volumes;

  // The volume has no shape yet, and all its options are off.
  static Ref<AttackServer> Take(InstancePool& pool, const StateBattle& battle, const Vec3& position,
                                const Quat& rotation, AttackParam attack);

  void Fields(FieldVisitor& f) override;
  void FrameStep() override;

  // These set the attack's `from` and `to` too. None of them moves the volume.
  void SetShapeCapsuleZ(const Vec3& emitPosition, const Quat& attackRotation, float range, float radius);
  // `radius` is that of the far end.
  void SetShapeConeZ(const Vec3& emitPosition, const Quat& attackRotation, float range, float radius);
  void SetShapeSphere(const Vec3& emitPosition, float radius);
  // `size` is width, height and range. The box reaches forward from the volume's position, or lies around it.
  enum class BoxCenter { Ahead, AtPosition };
  void SetShapeBox(const Vec3& emitPosition, const Quat& attackRotation, const Vec3& size, BoxCenter center);
  void SetShapeFan(const Vec3& emitPosition, float height, float radius, float angle);
  void SetShapeCylinder(const Vec3& emitPosition, float radius, float height);
  void SetShapeCylinderForCircleSkill(const Vec3& emitPosition, float radius);
  // As the fields of a settings record say. A box takes `radius` as its width and `angle` as its height; a fan `range`
  // as its height.
  void SetShape(AttackShape shape, const Vec3& emitPosition, const Quat& attackRotation, float range, float radius,
                float angle = 0);

  AttackShape Shape() const { return shape; }
  float Radius() const;
  void SetRadius(float radius);
  // The length of the shapes that reach forward, else the height.
  void SetHeight(float height);
  // Moves the start of the attack back along its direction, and returns it.
  Vec3 SetFromBackward(float distance);

  // After this time it goes back to its pool. With a negative one it lives until End.
  void SetDuration(float seconds);
  void End();
  // Counts the uses of this volume, so that whoever keeps it can tell whether it is still theirs.
  uint32_t UseCount() const { return useCount; }

  AttackParam attackParam;
  float hitInterval = 0;  // after this time a target may be hit again; 0: only once
  bool isHitOnlyNearestOne = false;
  bool isHitOnlyVisibleOne = false;  // nothing solid may lie between the attack's start and the target
  std::function<void(AttackServer&, IAttackTarget&)> onHitCallback;

 private:
  struct Touch {
    Ref<Collider> collider;
    Ref<IAttackTarget> target;
    float sqrDistance = 0;
    bool hasLeft = false;  // it still takes its hit, since a slow frame has several physics steps
  };
  struct HitInfo {
    Ref<IAttackTarget> target;
    double lastHitTime = 0;
  };

  void OnCreate() override;
  void OnEnable() override;
  void UseShape(AttackShape next, const Vec3& from, const Vec3& to);
  void OnTouch(Collider& other);
  bool IsInsideFanArea(const Vec3& point) const;
  bool IsVisible(const IAttackTarget& target, const Vec3& point) const;
  // Notes the hit, unless the target has had its hit for now.
  bool ClaimHit(const Ref<IAttackTarget>& target);
  void DeliverHits();

  Ref<CapsuleCollider> capsuleCollider;
  Ref<ConeCollider> coneCollider;
  Ref<BoxCollider> boxCollider;

  AttackShape shape = AttackShape::None;
  float angle = 360;
  bool hitProcessed = false;
  uint32_t useCount = 0;
  RecycledVector<Touch> touches;
  RecycledVector<HitInfo> hits;
};

}  // namespace Qel
