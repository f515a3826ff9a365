#include "battle/hud/floats/FollowTransform3DTo2D.h"

#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<FollowTransform3DTo2D> registered;
const FramePass follow(FrameStage::Followers, "floating widgets", [] {
  ForEachEnabled<FollowTransform3DTo2D>([](FollowTransform3DTo2D& follower) { follower.UpdateMethod(); });
});

}  // namespace

void FollowTransform3DTo2D::Fields(FieldVisitor& f) {
  f("worldPositionOffset", worldPositionOffset);
  f("uiPositionOffset", uiPositionOffset);
  f("priority", priority);
  f("curveDistanceToScaleRate", curveDistanceToScaleRate);
  f("viewMode", viewMode);
  f("fitPadding", fitPadding);
  f("fitSideEdgePositionY", fitSideEdgePositionY);
}

Vec2 FollowTransform3DTo2D::FitToEdge(const Vec3& screenPoint, float screenWidth, const Rect& area, bool toSideEdge) {
  const bool isBehind = screenPoint.z < 0;
  Vec2 point = isBehind ? Vec2(screenWidth - screenPoint.x, area.y) : Vec2(screenPoint);
  if (toSideEdge) point.x = point.x < screenWidth / 2 ? 0 : screenWidth;
  return glm::min(glm::max(point, Vec2(area.x, area.y)), Vec2(area.x + area.width, area.y + area.height));
}

void FollowTransform3DTo2D::Setup(Ref<SceneObject> newTarget) {
  target = newTarget;
  UpdateMethod();
}

void FollowTransform3DTo2D::UpdateMethod() {
  float scale = 0;
  if (target && !shouldHide) {
    const Vec3 point = target->Position() + worldPositionOffset + worldPositionOffset2;
    if (Place(point)) {
      const float distance = glm::distance(point, GameManager::I()->mainCamera->object->Position());
      scale = curveDistanceToScaleRate ? curveDistanceToScaleRate->Evaluate(distance) : 1;
    }
  }
  isVisible = scale > 0;
  if (object->LocalScale().x != scale) object->SetLocalScale(Vec3(scale));
}

bool FollowTransform3DTo2D::Place(const Vec3& point) {
  const Camera& camera = *GameManager::I()->mainCamera;
  const Vec2 pixels = glm::max(Vec2(camera.PixelSize()), 1.0f);
  const Vec2 size = RectTransform::Of(*object->Parent()).Size();
  const Vec3 projected = camera.WorldToScreen(point);
  const Vec3 inUnits(Vec2(projected) / pixels * size, projected.z);  // from the lower left corner
  depth = projected.z + depthOffset;

  const bool isBeside = inUnits.z <= 0 || inUnits.x < 0 || inUnits.x > size.x;
  isScreenOut = isBeside || inUnits.y < 0 || inUnits.y > size.y;
  const bool isWanted =
      viewMode == ViewMode::Already ? inUnits.z > 0 || fitPadding : isScreenOut == (viewMode == ViewMode::Offscreen);
  if (!isWanted) return false;

  Vec2 position(inUnits);
  const bool isAtSide = isBeside && fitSideEdgePositionY;
  if (fitPadding) {
    const Vec2 room = size - fitPadding->Total();
    position = FitToEdge(inUnits, size.x, {fitPadding->left, fitPadding->bottom, room.x, room.y}, isAtSide);
  }
  position -= size / 2.0f;
  if (isAtSide) position.y = *fitSideEdgePositionY;
  position += uiPositionOffset;
  if (!IsFinite(Vec3(position, 0))) return false;
  Rectangle().SetAnchoredPosition(position);
  return glm::all(glm::lessThanEqual(glm::abs(position), size / 2.0f + Rectangle().Size()));
}

}  // namespace Qel
