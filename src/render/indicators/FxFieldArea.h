#pragma once

#include <span>

#include "core/game/DisableFlag.h"
#include "engine/scene/SceneObject.h"

namespace Qel {

class BoxCollider;
class LineRenderer;
class Renderer;

// One art set of the range indicator. The two images are unit squares that lie on the ground, drawn with the shader
// "RangeIndicator".
class FxFieldAreaResource : public Component {
 public:
  void Fields(FieldVisitor& f) override;

  Ref<Renderer> imageFieldAreaCircleOrFan;
  Ref<Renderer> imageFieldAreaSquare;
  Ref<SceneObject> projectorCube;  // the circle that is projected onto the ground
  Ref<SceneObject> sphere;
  Ref<Renderer> sphereRenderer;
  Ref<LineRenderer> line;
  Ref<SceneObject> lineEnd;
  Ref<SceneObject> imageMarker;
};

// Shows on the ground how far and where a weapon or a skill will act. The cockpit makes one from
// "Fx/battle_common/fx_field_area" and puts it under the viewed player. Sizes are in metres.
class FxFieldArea : public Component {
 public:
  enum class ResourceType { Default, Custom05, Custom08 };
  enum class Category { GangAction, GangSkill, BulletSkill };

  static constexpr Vec3 HomePositionOffset{0, 0.2f, 0};
  static constexpr Vec3 HomePosition = HomePositionOffset;

  void Fields(FieldVisitor& f) override;

  // The indicator is hidden only while all three categories have a reason to hide it.
  void SetEnable(bool enable, UI::DisableFlag reason, Category category);
  void SetResourceType(ResourceType type);
  FxFieldAreaResource& CurResourceType() const;
  void HideAll();
  void ResetParameter(bool hide);

  void SetPosition(const Vec3& position) { object->SetPosition(position); }
  void SetLocalPosition(const Vec3& position) { object->SetLocalPose(position, {}); }
  void ResetLocalDirection() { object->SetLocalRotation({}); }

  void SetCircle(float radius, bool turnOffOthers = true);
  void UpdateCircleRadius(float radius);
  void UpdateCircleRotation(const Quat& rotation);
  void SetFan(float range, float degree, bool turnOffOthers = true);
  void UpdateFan(float range, float degree);
  void SetSphere(float radius, bool turnOffOthers = true);
  void SetSphereColor(const Color& color);
  void SetSquare(float range, float width, bool turnOffOthers = true);
  void UpdateSquare(float range, float width);
  void SetSquareAngle(float aimAngle) { object->SetLocalRotation(FromEuler({aimAngle, 0, 0})); }

  void EnableLine() { isLineEnable = true; }
  void DisableLine();
  void SetLineWidth(float width);
  // The positions are in the world. Does nothing before EnableLine.
  void ApplyLine(std::span<const Vec3> positions);

  void SetVisibleMarker(bool visible);
  void UpdateMarkerPosition(const Vec3& position);
  void SetEnableMarkerCollision(bool enable);
  // The box reaches forward from its object by `range`.
  void SetMarkerCollision(float width, float range, float height);
  void UpdateMarkerCollisionRotation(const Quat& rotation);

  Ref<BoxCollider> markerCollision;  // the battle's CollisionChecker is on the same object

 private:
  void HideShapes();

  Ref<FxFieldAreaResource> defaultType;
  Ref<FxFieldAreaResource> custom05Type;
  Ref<FxFieldAreaResource> custom08Type;

  ResourceType resource = ResourceType::Default;
  // The reasons to hide it, for gang actions, special skills and cards.
  UI::DisableFlag disableFlagGA{};
  UI::DisableFlag disableFlagGS{};
  UI::DisableFlag disableFlagBS{};
  bool isLineEnable = false;
};

}  // namespace Qel
