#pragma once

#include "engine/base/Curve.h"
#include "engine/object/Event.h"
#include "engine/ui/layout/UiComponent.h"

namespace Qel {

// Marks a part of the screen that controls, panels or an important mark cover. Followers that keep inside the screen
// step out of it.
class FloatKeepOut final : public UiComponent {
 public:
  static constexpr int32_t HighestRank = 2;

  void Fields(FieldVisitor& f) override;

  int32_t rank = 0;  // of a mark: the lower ones step aside. Controls have none, and everything avoids them
};

// Keeps an element on the screen point of an object in the world, once the cameras have moved. The element is anchored
// to the middle of a parent that fills the screen. It is hidden by its scale, and stays active.
class FollowTransform3DTo2D final : public UiComponent {
 public:
  enum class ViewMode { Already, Onscreen, Offscreen };
  enum class Edge { Nearest, Side };

  // Where an element that keeps within `area` shows a projected point. A point behind the camera goes to the bottom.
  static Vec2 FitToEdge(const Vec3& screenPoint, float screenWidth, const Rect& area, Edge edge);
  // The nearest point of `area` that lies in none of the obstacles; `point` itself if there is none.
  static Vec2 StepOutOf(std::span<const Rect> obstacles, Vec2 point, const Rect& area);
  // Finds how far each stacking element has to rise, so that it covers no lower one. It runs after all have been
  // placed.
  static void StackAll();

  void Fields(FieldVisitor& f) override;
  // A fixed position is a point in the world of the interface's camera, and is shown in place of the target's.
  void Setup(Ref<SceneObject> newTarget, std::optional<Vec3> fixedPosition = {});
  void UpdateMethod();

  bool IsVisible() const { return isVisible; }
  bool IsScreenOut() const { return isScreenOut; }
  float Depth() const { return depth; }
  float Lift() const { return lift; }

  Vec3 worldPositionOffset;
  Vec3 worldPositionOffset2;  // set for each use
  Vec2 uiPositionOffset;
  float depthOffset = 0;
  int32_t priority = 0;  // at equal depth the higher lies beneath
  bool shouldHide = false;
  bool useDistanceScaling = false;
  Curve curveDistanceToScaleRate = Curve::Constant(1);
  ViewMode viewMode = ViewMode::Onscreen;
  bool isFittingScreenEdge = false;  // it keeps `fitPadding` inside the screen's edges, and out of each FloatKeepOut
  bool isStacking = false;           // it rises above other stacking elements instead of covering them

  Event<bool> onScreenInOut;  // true when the target has come into the screen

 private:
  // Both return whether the element is to be shown there.
  bool Project(const Vec3& point);
  bool PlaceAt(Vec2 anchoredPosition);
  Vec2 FixedPosition() const;
  Vec2 Fit(const Vec3& screenPosition, Vec2 screenSize) const;
  bool Avoids(const FloatKeepOut& keepOut) const;

  Insets fitPadding;
  bool isFittingScreenSideEdge = false;  // it waits at `fitSideEdgePositionY` for a target beside or behind
  float fitSideEdgePositionY = 0;

  Ref<SceneObject> target;
  std::optional<Vec3> fixedUiPosition;
  bool isVisible = true;
  bool isScreenOut = false;
  float depth = 0;
  float lift = 0;  // how far it has risen above its place, in the parent's units
};

// Gives a follower one look while its target is on the screen, and another while it is not.
class OffscreenViewControl final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  void OnVisibilityChanged(bool visible) const;

 private:
  void OnCreate() override;

  std::vector<Ref<SceneObject>> onscreenViewObjects;
  std::vector<Ref<SceneObject>> offscreenViewObjects;
};

}  // namespace Qel
