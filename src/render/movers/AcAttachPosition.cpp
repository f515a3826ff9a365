/*
 * Places its object at an attach point plus an eased offset towards a second object, plus a fixed
 * offset that may be rotated. Only the eased part lags; movement of the attach point is passed on
 * at once. The vertical part depends on a usual height that is learned from the same two objects.
 */
#include "render/movers/AcAttachPosition.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Time.h"
#include "render/movers/AcGameUtility.h"

namespace Qel {
namespace {

constexpr float JumpHeight = 0.5f;
constexpr float SmallestCorrection = 0.1f;
constexpr int FramesToSettle = 20;

const Registered<AcAttachPosition> registered;

}  // namespace

void FollowParam::Fields(FieldVisitor& f) {
  f("followTransform", followTransform);
  f("followInter", followInter);
  f("flag", flag);
  f("isIgnoreTimeScale", isIgnoreTimeScale);
}

void AcAttachPosition::Fields(FieldVisitor& f) {
  f("rotationTransform", rotationTransform);
  f("attachTransform", attachTransform);
  f("offsetPosition", offsetPosition);
  f("followParam", followParam);
}

// If either object is missing nothing is set, and the first late step that has both takes its
// height as the usual one.
void AcAttachPosition::InitFollowY() {
  if (!followParam.followTransform || !attachTransform) return;
  InitFollowY(followParam.followTransform->Position().y - attachTransform->Position().y);
}

void AcAttachPosition::InitFollowY(float distanceY) {
  followDistY = followDistYAve = distanceY;
  isInitFollowDistY = true;
}

// The learned height and the current eased offset are not copied, so they carry on from this
// component's own values.
void AcAttachPosition::Copy(const AcAttachPosition& source) {
  rotationTransform = source.rotationTransform;
  attachTransform = source.attachTransform;
  offsetPosition = source.offsetPosition;
  followParam = source.followParam;
  SetEnabled(true);
}

void AcAttachPosition::LateStep() {
  if (!attachTransform) return;
  Vec3 position = attachTransform->Position();
  if (followParam.followTransform) {
    const Vec3 way = followParam.followTransform->Position() - position;
    LearnUsualHeight(way.y);
    const auto along = [this](FollowFlag axis, float value) {
      // XZ is 5, which shares a bit with X (1) and Z (4) but not with Y (2). An axis that is off
      // has the goal 0.
      return static_cast<int>(followParam.flag) & static_cast<int>(axis) ? value : 0;
    };
    // With a usual height of 1.0, a height of 1.3 gives 0.3, and 0.8 gives 0.
    const Vec3 goal(along(FollowFlag::X, way.x), along(FollowFlag::Y, std::max(0.0f, way.y - followDistY)),
                    along(FollowFlag::Z, way.z));
    followOffset = AcGameUtility::CalcInterpolation(followOffset, goal, followParam.followInter, Time::Delta());
    position += followOffset;
  }
  object->SetPosition(position + (rotationTransform ? rotationTransform->Rotation() : Quat()) * offsetPosition);
}

void AcAttachPosition::LearnUsualHeight(float height) {
  if (!isInitFollowDistY) return InitFollowY(height);
  const bool isSteady = std::abs(height - followDistYAve) < JumpHeight;
  followDistYAve = (height + followDistYAve) / 2;
  followDistYAveCounter = isSteady ? followDistYAveCounter + 1 : 0;
  if (followDistYAveCounter < FramesToSettle) return;
  if (std::abs(followDistY - followDistYAve) > SmallestCorrection) followDistY = followDistYAve;
  followDistYAveCounter = 0;
}

void AcAttachPosition::OnDisable() {
  if (!isAutoDisable) return;
  SetEnabled(false);
  object->SetLocalPosition(localPositionOrg);
}

}  // namespace Qel
