/*
 * Fits root canvases to the screen or to their camera's view, and answers for nested canvases by
 * asking the root. ForceUpdate, which is also a pass of each frame, first covers the views and
 * then flushes the layouts, which build on those sizes. A change of order, nesting or pointers
 * only marks the content as stale, and the tree is read again when it is next needed.
 */
#include "engine/ui/canvas/Canvas.h"

#include "engine/app/Screen.h"
#include "engine/frame/Frame.h"
#include "engine/render/Camera.h"
#include "engine/scene/Search.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/events/EventSystem.h"
#include "engine/ui/layout/Layout.h"

namespace Qel {
namespace {

const Registered<Canvas, CanvasScaler> registered;

constexpr int BeforeOtherLayouts = -100;
const FramePass covering(FrameStage::Layout, "Canvases", &Canvas::ForceUpdate, BeforeOtherLayouts);

}  // namespace

Canvas::Canvas() : content(std::make_unique<CanvasContent>(*this)) {}
// Defined here because the header only declares CanvasContent, which unique_ptr must know in full
// to delete it.
Canvas::~Canvas() = default;

void Canvas::Fields(FieldVisitor& f) {
  f("mode", mode);
  f("camera", camera);
  f("planeDistance", planeDistance);
  f("sortOrder", sortOrder);
  f("takesPointers", takesPointers);
}

Canvas::Hit Canvas::Raycast(Vec2 screenPoint) {
  for (const CanvasLayer& layer : CanvasLayer::All() | std::views::reverse) {
    const Hit hit = layer.root->Content().Raycast(layer.sortOrder, screenPoint);
    if (hit.object) return hit;
  }
  return {};
}

void Canvas::ForceUpdate() {
  ForEachEnabled<Canvas>(&Canvas::CoverView);
  Layout::Flush();
}

void Canvas::MarkTreeChanged(const SceneObject& object) {
  if (const Ref<Canvas> canvas = object.GetInParents<Canvas>(Inactive::Include))
    canvas->Root().content->MarkTreeChanged();
}

Canvas& Canvas::Root() const {
  const SceneObject* parent = object->Parent().Get();
  // The search starts at the parent, or a canvas would find itself. It includes inactive canvases,
  // so disabling an outer one doesn't turn an inner one into a root.
  const Ref<Canvas> outer = parent ? parent->GetInParents<Canvas>(Inactive::Include) : nullptr;
  return outer ? outer->Root() : const_cast<Canvas&>(*this);
}

Canvas::Mode Canvas::GetMode() const {
  const Canvas& root = Root();
  return root.mode == Mode::Camera && !root.camera ? Mode::Overlay : root.mode;
}

Ref<Camera> Canvas::GetCamera() const {
  const Canvas& root = Root();
  if (root.mode == Mode::Overlay) return nullptr;
  // Without a camera of its own, a root in Camera mode gets none and acts as an overlay, while one
  // in the world falls back to the main camera.
  return root.camera || root.mode == Mode::Camera ? root.camera : Camera::Main();
}

void Canvas::SetMode(Mode newMode, Ref<Camera> newCamera) {
  mode = newMode;
  camera = newCamera;
  CoverView();
}

void Canvas::SetSortOrder(std::optional<int> order) {
  if (std::exchange(sortOrder, order) != order) OnTreeChanged();
}

void Canvas::SetTakesPointers(bool on) {
  if (std::exchange(takesPointers, on) != on) OnTreeChanged();
}

Ray Canvas::ScreenToRay(Vec2 screenPoint) const {
  const Ref<Camera> viewer = GetCamera();
  // An overlay's world is the screen's pixels, so the point itself is where the ray starts.
  return viewer ? viewer->ScreenToRay(screenPoint) : Ray{{screenPoint, 0}};
}

Vec2 Canvas::WorldToScreen(const Vec3& point) const {
  const Ref<Camera> viewer = GetCamera();
  return viewer ? viewer->WorldToScreen(point) : point;
}

void Canvas::OnEnable() {
  EventSystem::I();
  OnTreeChanged();
  CoverView();
}

void Canvas::OnTreeChanged() {
  // Its own content is marked besides the root's, because a move in the hierarchy can make it a
  // root or end its being one.
  content->MarkTreeChanged();
  Root().content->MarkTreeChanged();
}

void Canvas::CoverView() {
  if (mode == Mode::World || !IsRoot()) return;
  const Ref<Camera> viewer = GetCamera();
  // At least 1 pixel each way, since the sizes are divided by below.
  const Vec2 pixels = glm::max(viewer ? viewer->PixelSize() : Screen::I()->Size(), 1);
  const Ref<CanvasScaler> scaler = object->Get<CanvasScaler>();
  scaleFactor = scaler && scaler->IsEnabled() ? scaler->ScaleFor(pixels) : 1;
  // The size is in units: 1170 x 2532 pixels at a scale of 1.083 make about 1080 x 2337. It is set
  // only if it differs.
  if (Rectangle().Size() != pixels / scaleFactor) Rectangle().SetSizeDelta(pixels / scaleFactor);

  if (!viewer) {
    object->SetPosition({pixels * 0.5f, 0});
    object->SetLocalScale(Vec3(scaleFactor));
    return;
  }
  // Half the height of the view at the plane. A field of view of 60 degrees at distance 100 gives
  // 57.7, so with 1000 pixels in height each pixel is 0.115 world units.
  const float halfHeight =
      viewer->orthographic ? viewer->orthographicSize : planeDistance * std::tan(Radians(viewer->fieldOfView / 2));
  object->SetPose(viewer->object->Position() + viewer->object->Forward() * planeDistance, viewer->object->Rotation());
  object->SetLocalScale(Vec3(scaleFactor * 2 * halfHeight / pixels.y));
}

void CanvasScaler::Fields(FieldVisitor& f) {
  f("referenceSize", referenceSize);
  f("match", match);
}

float CanvasScaler::ScaleFor(Vec2 pixels) const {
  const bool isTurned = (pixels.x > pixels.y) != (referenceSize.x > referenceSize.y);
  // On a 1920 x 1080 screen, a reference of 1080 x 1920 is turned and the scale is 1. At least 1
  // in the divisor avoids a division by zero.
  const Vec2 scales = pixels / glm::max(isTurned ? Vec2(referenceSize.y, referenceSize.x) : referenceSize, 1.0f);
  // The match blends by powers, so that scales of 2 and 0.5 at a match of 0.5 cancel out to 1. The
  // smaller scale leaves room for the whole reference.
  return match ? std::pow(scales.x, 1 - *match) * std::pow(scales.y, *match) : std::min(scales.x, scales.y);
}

}  // namespace Qel
