#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// The axes along which an AcAttachPosition eases after a second object.
enum class FollowFlag { None = 0, X = 1, Y = 2, Z = 4, XZ = 5, All = 7 };

struct FollowParam {
  void Fields(FieldVisitor& f);

  Ref<SceneObject> followTransform;
  float followInter = 0;  // the easing rate, per second
  FollowFlag flag = FollowFlag::None;
  bool isIgnoreTimeScale = true;
};

// Keeps its object on an attach point, and lets it ease after a second object, such as a character's hip. It follows
// upwards only as far as the second object rises above its usual height, which is learned over time.
class AcAttachPosition : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void LateStep() override;

  // Sets the usual height to the present height, or to the given one.
  void InitFollowY();
  void InitFollowY(float distanceY);
  void Copy(const AcAttachPosition& source);

  Ref<SceneObject> rotationTransform;  // turns the offset
  Ref<SceneObject> attachTransform;
  Vec3 offsetPosition;
  FollowParam followParam;
  bool isAutoDisable = false;  // switching the object off disables this, and restores the object's position

 private:
  void OnCreate() override { localPositionOrg = object->LocalPosition(); }
  void OnDisable() override;
  void LearnUsualHeight(float height);

  Vec3 localPositionOrg;
  Vec3 followOffset;
  bool isInitFollowDistY = false;
  float followDistY = 0;
  float followDistYAve = 0;
  int followDistYAveCounter = 0;
};

}  // namespace Qel
