#pragma once

#include "engine/scene/SceneObject.h"

namespace Qel {

// The sizes that an element requests along one axis.
struct LayoutSizes {
  float min = 0;
  float preferred = 0;
  float flexible = 0;  // its share of the room that is left over
};

// A component whose content has a size of its own: a text, an image, a group. Heights are asked when widths are final.
class ILayoutContent {
 public:
  virtual LayoutSizes Measure(int axis) = 0;

 protected:
  ~ILayoutContent() = default;
};

// Layout runs once a frame at most, after the late steps, and only for the groups in which something has changed:
// first all widths from the top down, then all heights.
namespace Layout {

// What the object asks for: what its LayoutElement says, else the size that it was given, else its content's.
LayoutSizes Measure(const SceneObject& object, int axis);
// The same without regard to the size that it was given.
LayoutSizes MeasureContent(const SceneObject& object, int axis);

// Something has changed that the object's size, or the places of its children, may depend on.
void MarkForRebuild(SceneObject& object);
// Lays out the object and what is below it, for code that needs the result at once.
void RebuildNow(SceneObject& object);
// Does now what was marked.
void Flush();

}  // namespace Layout
}  // namespace Qel
