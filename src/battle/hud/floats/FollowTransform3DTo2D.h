#pragma once

#include "engine/base/Curve.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Keeps an element on the screen point of an object in the world, once the cameras have moved. The element is anchored
// to the middle of a parent that fills the screen. It is hidden by its scale, and stays active.
class FollowTransform3DTo2D final : public UiComponent {
 public:
  enum class ViewMode { Already, Onscreen, Offscreen };

  // Where an element that keeps within `area` shows a projected point. A point behind the camera goes to the bottom.
  static Vec2 FitToEdge(const Vec3& screenPoint, float screenWidth, const Rect& area, bool toSideEdge);

  void Fields(FieldVisitor& f) override;
  void Setup(Ref<SceneObject> newTarget);
  void UpdateMethod();

  bool IsVisible() const { return isVisible; }
  bool IsScreenOut() const { return isScreenOut; }
  float Depth() const { return depth; }

  Vec3 worldPositionOffset;
  Vec3 worldPositionOffset2;  // set for each use
  Vec2 uiPositionOffset;
  float depthOffset = 0;
  int32_t priority = 0;  // at equal depth the higher lies beneath
  bool shouldHide = false;
  std::optional<Curve> curveDistanceToScaleRate;

 private:
  // Returns whether the element is to be shown there.
  bool Place(const Vec3& point);

  ViewMode viewMode = ViewMode::Onscreen;
  std::optional<Insets> fitPadding;           // with one, it keeps this far inside the screen's edges
  std::optional<float> fitSideEdgePositionY;  // with one, it waits at this height for a target beside or behind

  Ref<SceneObject> target;
  bool isVisible = true;
  bool isScreenOut = false;
  float depth = 0;
};

}  // namespace Qel
