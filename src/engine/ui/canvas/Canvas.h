#pragma once

#include <memory>

#include "engine/ui/layout/UiComponent.h"

namespace Qel {

class Camera;
class CanvasContent;

// The root of a tree of interface objects, which are drawn in the tree's order: later above earlier. A canvas within
// another takes its mode, camera and scale from the root; it serves to hide what is below it (by being disabled), to
// keep pointers from it, or to lift it to another sort order.
class Canvas final : public UiComponent {
 public:
  enum class Mode {
    Overlay,  // covers the screen, above all cameras; its world is the screen's pixels
    Camera,   // covers its camera's view, and is drawn by that; an overlay while it has none
    World,    // stands where its object does, for all cameras that see its layer
  };
  struct Hit {
    Ref<SceneObject> object;
    Vec3 worldPosition;
  };

  // The topmost graphic of any canvas that takes a pointer at this point.
  static Hit Raycast(Vec2 screenPoint);
  // Brings the sizes of all canvases and all layouts up to date, without waiting for the end of the frame.
  static void ForceUpdate();
  // The order of the graphics around this object, or what they inherit, has changed.
  static void MarkTreeChanged(const SceneObject& object);

  Canvas();
  ~Canvas() override;
  void Fields(FieldVisitor& f) override;

  Canvas& Root() const;
  bool IsRoot() const { return &Root() == this; }
  Mode GetMode() const;
  // Empty for an overlay. In the world, its own or else the main one: for pointers.
  Ref<Camera> GetCamera() const;
  void SetMode(Mode newMode, Ref<Camera> newCamera = nullptr);
  // Higher is above, among the canvases of one camera or among the overlays. Without one it stays in the tree's order.
  std::optional<int> SortOrder() const { return sortOrder; }
  void SetSortOrder(std::optional<int> order);
  bool TakesPointers() const { return takesPointers; }
  void SetTakesPointers(bool on);

  // Pixels for each unit.
  float ScaleFactor() const { return Root().scaleFactor; }
  Ray ScreenToRay(Vec2 screenPoint) const;
  Vec2 WorldToScreen(const Vec3& point) const;

  // Of a root.
  CanvasContent& Content() const { return *content; }

 private:
  void OnEnable() override;
  void OnDisable() override { OnTreeChanged(); }
  void OnHierarchyChanged() override { OnEnable(); }
  void OnTreeChanged();
  void CoverView();

  Mode mode = Mode::Overlay;
  Ref<Camera> camera;
  float planeDistance = 100;
  std::optional<int> sortOrder;
  bool takesPointers = true;

  float scaleFactor = 1;
  const std::unique_ptr<CanvasContent> content;
};

// Gives the root canvas on its object about the same size in units on every screen.
class CanvasScaler final : public Component {
 public:
  void Fields(FieldVisitor& f) override;
  float ScaleFor(Vec2 pixels) const;

 private:
  Vec2 referenceSize{1080, 1920};  // it turns with the screen
  // 0 keeps the width, 1 the height. Without it, the canvas is never smaller than the reference either way.
  std::optional<float> match;
};

}  // namespace Qel
