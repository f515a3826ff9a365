/*
 * Projects world points into the parent's rectangle and moves interface elements there, in one
 * pass per frame. Each follower is placed by UpdateMethod, through Project or from its fixed
 * position, and its scale then shows or hides it. StackAll runs after that, because it reads the
 * new rectangles; the lifts that it finds are added by Project in the next frame. Followers that
 * fit to the edge also read the rectangles of the FloatKeepOut components. OffscreenViewControl
 * hears of a target that enters or leaves the screen through onScreenInOut.
 */
#include "battle/hud/floats/FollowTransform3DTo2D.h"

#include "core/helpers/FrameBlend.h"
#include "engine/base/Recycled.h"
#include "engine/fields/Fields.h"
#include "engine/frame/Frame.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "shell/GameManager.h"

namespace Qel {
namespace {

const Registered<FollowTransform3DTo2D, FloatKeepOut, OffscreenViewControl> registered;
const FramePass follow(FrameStage::Followers, "floating widgets", [] {
  ForEachEnabled<FollowTransform3DTo2D>([](FollowTransform3DTo2D& follower) { follower.UpdateMethod(); });
  FollowTransform3DTo2D::StackAll();
});

// If the padding leaves an area whose minimum is above its maximum, the maximum wins.
Vec2 ClampInto(const Rect& area, Vec2 point) { return glm::min(glm::max(point, area.Min()), area.Max()); }

// A point on the border is outside.
bool IsCovered(std::span<const Rect> obstacles, Vec2 point) {
  return std::ranges::any_of(obstacles, [&](const Rect& obstacle) {
    return glm::all(glm::lessThan(obstacle.Min(), point)) && glm::all(glm::lessThan(point, obstacle.Max()));
  });
}

// Moves `bounds` up until it overlaps none of `obstacles`, which are sorted from the lowest.
Rect RaiseAbove(std::span<const Rect> obstacles, Rect bounds) {
  // One pass is enough: the bounds only move up, and an obstacle that they were still below hides
  // no later overlap, as those after it start no lower. Bounds of 0 to 10 over obstacles of 0 to 8
  // and 12 to 20 go to 8, overlap the second, and end at 20.
  for (const Rect& obstacle : obstacles) {
    const bool overlaps =
        glm::all(glm::lessThan(bounds.Min(), obstacle.Max())) && glm::all(glm::lessThan(obstacle.Min(), bounds.Max()));
    if (overlaps) bounds.y = obstacle.Max().y;
  }
  return bounds;
}

}  // namespace

void FloatKeepOut::Fields(FieldVisitor& f) { f("rank", rank); }

void FollowTransform3DTo2D::Fields(FieldVisitor& f) {
  f("worldPositionOffset", worldPositionOffset);
  f("uiPositionOffset", uiPositionOffset);
  f("useDistanceScaling", useDistanceScaling);
  f("curveDistanceToScaleRate", curveDistanceToScaleRate);
  f("isFittingScreenEdge", isFittingScreenEdge);
  f("fitPadding", fitPadding);
  f("isFittingScreenSideEdge", isFittingScreenSideEdge);
  f("fitSideEdgePositionY", fitSideEdgePositionY);
  f("viewMode", viewMode);
  f("priority", priority);
}

Vec2 FollowTransform3DTo2D::FitToEdge(const Vec3& screenPoint, float screenWidth, const Rect& area, Edge edge) {
  // The projection of a point behind the camera is mirrored, so its x is turned back: 300 on a
  // screen of 1000 becomes 700. With Edge::Side that is the right half, so x becomes 1000, and the
  // clamp then brings it to the area's right border.
  const bool isBehind = screenPoint.z < 0;
  Vec2 point = isBehind ? Vec2(screenWidth - screenPoint.x, area.y) : Vec2(screenPoint);
  if (edge == Edge::Side) point.x = point.x < screenWidth / 2 ? 0 : screenWidth;
  return ClampInto(area, point);
}

Vec2 FollowTransform3DTo2D::StepOutOf(std::span<const Rect> obstacles, Vec2 point, const Rect& area) {
  constexpr float UpwardDetour = 1;  // so that of two equal ways it always takes the one down
  if (!IsCovered(obstacles, point)) return point;
  RecycledVector<Vec2> corners{point};
  // The nearest way out ends on an obstacle's border or keeps one coordinate of the point, so
  // combining these columns and rows is enough. Two obstacles give 5 of each and 25 exits to try.
  for (const Rect& obstacle : obstacles) corners.insert(corners.end(), {obstacle.Min(), obstacle.Max()});

  Vec2 best = point;
  float shortest = std::numeric_limits<float>::max();
  for (const Vec2& column : corners) {
    for (const Vec2& row : corners) {
      const Vec2 exit(column.x, row.y);
      // In the middle of an obstacle from 0 to 100, the way down costs 50 and the way up 51. From
      // a height of 51 it is 51 against 50, and the point goes up.
      const float way = glm::distance(exit, point) + (exit.y > point.y ? UpwardDetour : 0);
      // The length is compared first, since it is cheap and spares most exits the search through
      // the obstacles.
      if (way >= shortest || ClampInto(area, exit) != exit || IsCovered(obstacles, exit)) continue;
      shortest = way;
      best = exit;
    }
  }
  return best;
}

void FollowTransform3DTo2D::StackAll() {
  constexpr float Interpolation = 0.25f;
  RecycledVector<FollowTransform3DTo2D*> stacking;
  ForEachEnabled<FollowTransform3DTo2D>([&](FollowTransform3DTo2D& follower) {
    if (follower.isStacking && follower.isVisible) {
      stacking.push_back(&follower);
    } else {
      // An element that returns to the stack starts from its own place, without an old lift.
      follower.lift = 0;
    }
  });
  // The order is that of the picture, lifts included, so two elements at one height don't keep changing places.
  std::ranges::sort(stacking, {}, [](const auto* follower) { return follower->Rectangle().AnchoredPosition().y; });

  RecycledVector<Rect> placed;
  for (FollowTransform3DTo2D* follower : stacking) {
    Rect bounds = follower->Rectangle().BoundsIn(*follower->object->Parent());
    // Project has added the current lift to the position, so it is taken off again to get the
    // element's own place. The goal is measured from there and doesn't grow from frame to frame.
    bounds.y -= follower->lift;
    const Rect raised = RaiseAbove(placed, bounds);
    // Takes the place that the element is heading for, not the one it has reached, so those above
    // it aim at their final height at once. The insertion keeps the order that RaiseAbove needs.
    placed.insert(std::ranges::upper_bound(placed, raised.y, {}, &Rect::y), raised);
    const float goal = raised.y - bounds.y;
    // A lower element at 0 to 30 gives one at 20 to 50 a goal of 10. The lift covers part of the
    // way in each frame, and a difference of up to half a unit is left alone, so that a settled
    // element rests.
    if (std::abs(goal - follower->lift) > 0.5f) follower->lift = Lerp(follower->lift, goal, FrameBlend(Interpolation));
  }
}

void FollowTransform3DTo2D::Setup(Ref<SceneObject> newTarget, std::optional<Vec3> fixedPosition) {
  fixedUiPosition = fixedPosition;
  // A new target is placed at once, so the element isn't seen at the old one's place until the
  // next pass. A change of the fixed position alone waits for that pass.
  if (std::exchange(target, newTarget) != newTarget) UpdateMethod();
}

void FollowTransform3DTo2D::UpdateMethod() {
  float scale = 0;
  // While there is no target, or it should hide, or a fixed position is set, Project doesn't run.
  // The depth and the on-screen state then keep their last values, and onScreenInOut isn't raised.
  if (target && !shouldHide) {
    const Vec3 point = target->Position() + worldPositionOffset + worldPositionOffset2;
    if (fixedUiPosition ? PlaceAt(FixedPosition()) : Project(point)) {
      const float distance = glm::distance(point, GameManager::I()->mainCamera->object->Position());
      scale = useDistanceScaling ? curveDistanceToScaleRate.Evaluate(distance) : 1;
    }
  }
  isVisible = scale > 0;
  if (object->LocalScale().x != scale) object->SetLocalScale(Vec3(scale));
}

bool FollowTransform3DTo2D::Project(const Vec3& point) {
  const Camera& camera = *GameManager::I()->mainCamera;
  const Vec2 size = RectTransform::Of(*object->Parent()).Size();
  // Pixels are scaled to the parent's units: at 1920 pixels and a parent 1280 wide, 960 becomes
  // 640. The lower limit of 1 pixel prevents a division by zero.
  const Vec3 projected = camera.WorldToScreen(point);
  // In the parent's units, from its lower left corner.
  const Vec3 screenPosition(Vec2(projected) / glm::max(Vec2(camera.PixelSize()), 1.0f) * size, projected.z);
  depth = projected.z + depthOffset;

  const bool isOut = projected.z <= 0 || ClampInto(Rect::MinMax({}, size), screenPosition) != Vec2(screenPosition);
  // Comes before the view mode is looked at, so a change is reported even if the element stays
  // hidden. The state starts as on screen, so a target that is there from the beginning raises
  // nothing.
  if (std::exchange(isScreenOut, isOut) != isOut) onScreenInOut(!isOut);
  const bool isWanted = viewMode == ViewMode::Already ? projected.z > 0 || isFittingScreenEdge
                                                      : isScreenOut == (viewMode == ViewMode::Offscreen);
  if (!isWanted) return false;
  const Vec2 place = isFittingScreenEdge ? Fit(screenPosition, size) : Vec2(screenPosition) + uiPositionOffset;
  // Changes the origin from the parent's lower left corner to its middle: in a parent of 1280 by
  // 720, the place (640, 360) becomes (0, 0).
  return PlaceAt(place - size / 2.0f + Vec2(0, lift));
}

Vec2 FollowTransform3DTo2D::Fit(const Vec3& screenPosition, Vec2 screenSize) const {
  const Rect area = Rect::MinMax(fitPadding.LowerLeft(), screenSize - fitPadding.UpperRight());
  // A target above or below the screen, but in front of the camera, still goes to the nearest
  // edge.
  const bool isBeside = screenPosition.z <= 0 || screenPosition.x < 0 || screenPosition.x > screenSize.x;
  const Edge edge = isBeside && isFittingScreenSideEdge ? Edge::Side : Edge::Nearest;
  Vec2 point = FitToEdge(screenPosition + Vec3(uiPositionOffset, 0), screenSize.x, area, edge);
  if (edge == Edge::Side) point.y = screenSize.y / 2 + fitSideEdgePositionY;

  const Rect own = Rectangle().LocalRect();
  const Vec2 middle = screenSize / 2.0f;
  RecycledVector<Rect> obstacles;
  ForEachEnabled<FloatKeepOut>([&](const FloatKeepOut& keepOut) {
    if (keepOut.rank > 0 && !Avoids(keepOut)) return;
    const Rect covered = keepOut.Rectangle().BoundsIn(*object->Parent());
    // Each obstacle grows by the element's own extent, so that the element can be treated as a
    // point. If it reaches 50 to each side, an obstacle from 200 to 300 becomes 150 to 350, and at
    // 150 the two just touch. Adding the middle gives the same origin as `point`.
    obstacles.push_back(Rect::MinMax(covered.Min() + middle - own.Max(), covered.Max() + middle - own.Min()));
  });
  return StepOutOf(obstacles, point, area);
}

// Only marks avoid another mark, and what belongs to one target stays together. A mark in the picture doesn't jump out
// of the way of a player who runs past.
bool FollowTransform3DTo2D::Avoids(const FloatKeepOut& keepOut) const {
  const Ref<FloatKeepOut> own = object->Get<FloatKeepOut>();
  // Equal ranks don't avoid each other, so two marks can't push each other to and fro, and a mark
  // doesn't avoid itself.
  if (!isFittingScreenSideEdge || (own && own->rank >= keepOut.rank)) return false;
  const Ref<FollowTransform3DTo2D> mark = keepOut.object->Get<FollowTransform3DTo2D>();
  const bool isFixed = keepOut.rank == FloatKeepOut::HighestRank;
  // A keep-out with a rank must share its object with a follower, which is read here without a
  // check. The on-screen state is this element's own, which Project has updated just before.
  return mark->isVisible && mark->target != target && (isFixed || isScreenOut);
}

Vec2 FollowTransform3DTo2D::FixedPosition() const {
  const Rect screen = RectTransform::Of(*object->Parent()).LocalRect();
  const Vec2 point(object->Parent()->PointToLocal(*fixedUiPosition));
  // Only x is kept within the padding; the height stays as given. If there is no room between the
  // two limits, the right one wins.
  return {std::min(std::max(point.x, screen.Min().x + fitPadding.left), screen.Max().x - fitPadding.right), point.y};
}

bool FollowTransform3DTo2D::PlaceAt(Vec2 anchoredPosition) {
  if (!IsFinite(Vec3(anchoredPosition, 0))) return false;
  if (Rectangle().AnchoredPosition() != anchoredPosition) Rectangle().SetAnchoredPosition(anchoredPosition);
  // The whole size is added and not half of it, so an element with its pivot at its own edge isn't
  // hidden while a part is in view. In a parent 1280 wide, one of 100 is shown up to 740 from the
  // middle.
  const Vec2 reach = RectTransform::Of(*object->Parent()).Size() / 2.0f + Rectangle().Size();
  return glm::all(glm::lessThanEqual(glm::abs(anchoredPosition), reach));
}

void OffscreenViewControl::Fields(FieldVisitor& f) {
  f("onscreenViewObjects", onscreenViewObjects);
  f("offscreenViewObjects", offscreenViewObjects);
}

void OffscreenViewControl::OnCreate() {
  // Inactive parents are searched too, so the link is made even if the follower is switched off at
  // this moment. Until the first change is reported, the parts stay as they were set up.
  if (const auto followTransform = object->GetInParents<FollowTransform3DTo2D>(Inactive::Include)) {
    followTransform->onScreenInOut.Add(this, [this](bool isScreenIn) { OnVisibilityChanged(isScreenIn); });
  }
}

void OffscreenViewControl::OnVisibilityChanged(bool visible) const {
  for (const Ref<SceneObject>& part : onscreenViewObjects) part->SetActive(visible);
  for (const Ref<SceneObject>& part : offscreenViewObjects) part->SetActive(!visible);
}

}  // namespace Qel
