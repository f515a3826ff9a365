/*
 * Keeps a graphic's triangles in two stages: `own`, built in its own space, and `placed`, moved
 * into the root canvas's space, tinted and clipped. Setters and events only leave marks, and the
 * work waits until CanvasContent calls Refresh. MarkMisplaced asks for the second stage alone,
 * MarkMeshChanged for both.
 */
#include "engine/ui/canvas/Graphic.h"

#include "engine/ui/canvas/Canvas.h"
#include "engine/ui/canvas/CanvasContent.h"
#include "engine/ui/canvas/Mask.h"

namespace Qel {

void DropShadow::Fields(FieldVisitor& f) {
  f("offset", offset);
  f("color", color);
}

void Outline::Fields(FieldVisitor& f) {
  f("width", width);
  f("color", color);
}

void Graphic::Fields(FieldVisitor& f) {
  f("color", color);
  f("material", material);
  f("raycastTarget", raycastTarget);
}

void Graphic::SetTint(const Color& newTint) {
  if (std::exchange(tint, newTint) != newTint) MarkMisplaced();
}

void Graphic::MarkMeshChanged() {
  builtForAtlas = 0;
  MarkMisplaced();
}

void Graphic::MarkMisplaced() {
  isMisplaced = true;
  if (root) root->Content().MarkBatchChanged(batch);
}

void Graphic::LeaveCanvas() {
  // Batches identify graphics by address, and a new graphic may get this address before the canvas is next drawn.
  MarkMisplaced();
  if (root) std::exchange(root, nullptr)->Content().MarkTreeChanged();
}

void Graphic::OnEnable() {
  MarkMeshChanged();
  MarkLayout();
  Canvas::MarkTreeChanged(*object);
}

void Graphic::OnDisable() {
  MarkLayout();
  LeaveCanvas();
}

void Graphic::OnHierarchyChanged() {
  LeaveCanvas();
  Canvas::MarkTreeChanged(*object);
}

void Graphic::OnFieldAnimated() {
  MarkMeshChanged();
  MarkLayout();
}

void Graphic::Refresh(const Space& space) {
  const bool isOutdated = builtForAtlas != space.atlasGeneration || builtForPixelsPerUnit != space.pixelsPerUnit;
  if (!isMisplaced && !isOutdated) return;
  // Needed for a graphic that is merely outdated too, so that its batch is filled again.
  MarkMisplaced();
  isMisplaced = false;
  placed.Clear();
  // An outdated mesh stays outdated here, and is built once the graphic has some alpha again.
  if (inherited.alpha <= 0) return;

  if (isOutdated) {
    // Noted before the build, so that a failing BuildMesh isn't tried again on every refresh.
    builtForAtlas = space.atlasGeneration;
    builtForPixelsPerUnit = space.pixelsPerUnit;
    own.Clear();
    try {
      texture = BuildMesh(own, space.pixelsPerUnit);
    } catch (...) {
      own.Clear();
      ComponentClass::ReportFailure(*this);
    }
  }
  Place(space);
}

void Graphic::Place(const Space& space) {
  const Mat4 pose = space.fromWorld * object->LocalToWorld();
  const glm::mat2 axes(pose);
  Vec2 origin = pose[3];
  if (glm::determinant(axes) == 0) return;
  if (SnapsToPixels()) {
    // Rounds to whole pixels counted from the canvas's corner: at 2 pixels per unit and a corner
    // at 0, 10.3 becomes 20.6, then 21, then 10.5.
    origin = space.corner + glm::round((origin - space.corner) * space.pixelsPerUnit) / space.pixelsPerUnit;
  }

  placed = own;
  for (UiVertex& vertex : placed.vertices) vertex.position = origin + axes * vertex.position;
  if (const Color factor = tint.WithAlpha(tint.a * inherited.alpha); factor != Color()) {
    for (UiVertex& vertex : placed.vertices) vertex.color = Color32::From(vertex.color.ToColor() * factor);
  }
  if (inherited.mask) placed.KeepInside(inherited.mask->Region());
}

}  // namespace Qel
